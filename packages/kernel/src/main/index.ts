export {
  createMainKernel,
  SHUTDOWN_TIMEOUT_MS,
  type MainKernel,
  type MainKernelOptions,
  type StartOptions,
} from './createMainKernel';
export type { MainKernelHost, OpenWindowRequest, WindowEvents, WindowHost } from './MainKernelHost';
export type { SystemEvents } from './objects/provideSystem';
export { PluginLifecycle, type PluginLifecycleOptions } from './PluginLifecycle';
export { ServiceSupervisor, type ServiceSupervisorOptions } from './services/ServiceSupervisor';
