// The main kernel needs nothing of Node.js, so a page without a main process behind it can hold one itself. Reaching it
// through this file, which is compiled for both, keeps that true.
export { createMainKernel, type MainKernel, type MainKernelOptions } from './main/createMainKernel';
