#pragma once
#include "Recipes/Drawing.h"

// Stands for your renderer, and draws "Street 4 at 100 %". What lies above comes last, and a scene in brackets.
std::string Draw(const std::vector<Recipes::Layer>& inLayers);
