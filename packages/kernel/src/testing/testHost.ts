import type { MainKernelHost } from '../main/MainKernelHost';

/** What `createMainKernel` needs of a program, where there is none. */
export const testHost: MainKernelHost = {
  platform: 'linux',
  version: '1.2.3',
  confirm: async () => true,
  quit() {},
  relaunch() {},
};
