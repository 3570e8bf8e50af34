/**
 * Compiles two shader sources and links them into one WebGL program. A shader that fails is
 * deleted and becomes undefined, and the program is then deleted as well, so a caller gets either
 * a linked program or nothing to clean up.
 */
function compileShader(gl: WebGL2RenderingContext, type: number, source: string): WebGLShader | undefined {
  const shader = gl.createShader(type);
  if (!shader) return undefined;
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader;
  gl.deleteShader(shader);
  return undefined;
}

/** Undefined when the graphics driver does not take the shaders. */
export function createDotGridProgram(
  gl: WebGL2RenderingContext,
  vertex: string,
  fragment: string,
): WebGLProgram | undefined {
  const shaders = [compileShader(gl, gl.VERTEX_SHADER, vertex), compileShader(gl, gl.FRAGMENT_SHADER, fragment)];
  const program = gl.createProgram();
  for (const shader of shaders) if (shader) gl.attachShader(program, shader);
  gl.linkProgram(program);
  // Shaders attached to a program are only marked here; WebGL frees them once the program itself
  // is deleted.
  for (const shader of shaders) if (shader) gl.deleteShader(shader);
  if (shaders.every((shader) => shader) && gl.getProgramParameter(program, gl.LINK_STATUS)) return program;
  gl.deleteProgram(program);
  return undefined;
}
