const SOFTWARE = /swiftshader|llvmpipe|software/i;

/** False where the processor draws the pictures of a page. */
export function hasGraphicsCard(): boolean {
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2');
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  const name = info ? String(gl!.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
  // A page has few contexts.
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return !SOFTWARE.test(name);
}
