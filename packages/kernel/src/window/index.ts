export { BootFailureScreen } from './BootFailureScreen';
export { bootRenderer, type BootedWindow, type BootOptions } from './bootRenderer';
export { createRendererKernel, type RendererKernelOptions } from './createRendererKernel';
export { dispatchUnlessModal, listenPageKeyboard, syncKeyboardToMain } from './keyboardInput';
export { mountRenderer, type MountOptions } from './mountRenderer';
export { KernelRecoveryScreen } from './recovery/KernelRecoveryScreen';
export { RendererKeyboard } from './RendererKeyboard';
export type { RendererKernel } from './RendererKernel';
export { AppRoot, RootView } from './RootView';
