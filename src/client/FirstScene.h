#pragma once

/// Loads what the client shows until a game takes over: an evening at a lake with the engine's built-in meshes above
/// it, lit and drawn by the engine's services. Shader table, pictures and the line of text come from the content
/// folder.
void LoadFirstScene();
