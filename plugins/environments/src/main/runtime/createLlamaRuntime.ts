import type { LlamaRuntimeSource } from '@vorn/plugin-local-inference/contracts';
import { condaExecutablePath } from '../../contracts';
import type { CondaRuntime } from './CondaRuntime';

/** Gets the server of local models from conda, into an environment of its own. */
export const createLlamaRuntime = (
  runtime: Pick<CondaRuntime, 'ensureEnvironment'>,
  platform: string,
): LlamaRuntimeSource => ({
  async resolveExecutable() {
    const { prefixPath } = await runtime.ensureEnvironment({ name: 'llama-cpp', packages: ['llama.cpp'] });
    return condaExecutablePath(prefixPath, 'llama-server', platform);
  },
});
