export { createMainKernel, type MainKernel } from './createMainKernel';
export type { MainKernelHost, OpenWindowRequest, WindowHost } from './MainKernelHost';
