const SOFTWARE_RENDERER = /swiftshader|llvmpipe|software/i;

/**
 * False where the processor draws the pictures of a page, and where nobody knows: a plain picture costs less than one
 * that holds the window up.
 */
export function hasGraphicsCard(): boolean {
  const context = new OffscreenCanvas(1, 1).getContext('webgl2');
  const names = context?.getExtension('WEBGL_debug_renderer_info');
  const renderer: unknown = names && context?.getParameter(names.UNMASKED_RENDERER_WEBGL);
  // A page has few contexts.
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return typeof renderer === 'string' && !SOFTWARE_RENDERER.test(renderer);
}
