export { bootRenderer } from './bootRenderer';
export { createRendererKernel } from './createRendererKernel';
export { dispatchUnlessModal } from './keyboardInput';
export { mountRenderer } from './mountRenderer';
export type { RendererKernel } from './RendererKernel';
export { AppRoot } from './RootView';
