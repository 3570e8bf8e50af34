export { createJoinedKernels, register, type TestPlugin } from './joinedKernels';
export { memoryStorage } from './memoryStorage';
export { testHost } from './testHost';
