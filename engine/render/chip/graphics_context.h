#pragma once
#include "engine/render/chip/graphics.h"
#include "engine/render/material.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <unordered_map>

// What the graphics chip keeps for us. For graphics.cpp and chip_textures.cpp only.

namespace engine {

struct Graphics::Program {
    std::shared_ptr<const Shader> shader;
    std::vector<std::string> keywords;
    GLuint id = 0;
    GLint toScreen = -1, imageArea = -1, fogRange = -1, fogTint = -1;
    struct Property {
        std::string name;

        bool isTexture;

        // The number of floats, or the place where the chip finds the texture.
        int size;

        GLint place, area;
    };
    std::vector<Property> properties;
};

struct Graphics::Context {
    SDL_GLContext context = nullptr;
    GLuint vertexArray = 0, vertices = 0, layers = 0, indices = 0, copier = 0, white = 0;
    std::vector<std::unique_ptr<Program>> programs;

    // The names of all textures that this frame has used.
    std::vector<GLuint> bound;

    std::shared_ptr<Material> plain, mask;

    // All textures that have a name on this chip.
    std::vector<const Texture*> textures;

    // What workers draw of those that have none yet.
    std::unordered_map<const Texture*, std::shared_ptr<TextureJob>> jobs;

    // All triangles that this chip keeps.
    std::vector<const StillTriangles*> stillTriangles;

    std::vector<std::string_view> keywords;
    int swapInterval = -1;
};
}
