import { defineDomainObject, defineMethod, emptyRecord } from '@vorn/kernel';
import { z } from 'zod';
import { CondaChannel, EnvironmentName, MatchSpec } from './inputs';

export const condaRuntimeObject = defineDomainObject({
  id: 'vorn.environments/conda-runtime',
  home: 'main',
  description: "Conda environments plugins own (e.g. the local model server's), created on demand.",
  state: emptyRecord,
  methods: {
    /** Creates the environment, unless it is there with these packages already. */
    ensureEnvironment: defineMethod(
      z.object({
        name: EnvironmentName,
        packages: z.array(MatchSpec),
        channels: z.array(CondaChannel).optional(),
      }),
      z.object({ condaBinPath: z.string(), prefixPath: z.string() }),
    ),
  },
});

/** The path of a program in an environment. `platform` is that of the process. */
export function condaExecutablePath(prefix: string, name: string, platform: string): string {
  if (!/^[A-Za-z\d][\w.-]*$/.test(name)) throw new Error(`Invalid executable name: ${name}`);
  if (platform !== 'win32') return `${prefix.replace(/\/+$/, '')}/bin/${name}`;
  const file = name.endsWith('.exe') ? name : `${name}.exe`;
  return [prefix.replace(/[\\/]+$/, ''), 'Library', 'bin', file].join('\\');
}
