/*
 * Puts the conda operations behind the methods that callers use. Changes go through `change`,
 * which enqueues a job and waits for its result, while cached or shared reads go through
 * `queue.read`. What makes a new environment also passes through `make`, which notes the target
 * first and then clears or keeps the note by how the work ended. Importing takes two calls:
 * `readEnvironmentFile` stages the content and gives out a handle, and `createEnvironmentFromFile`
 * uses that handle up.
 */
import { readFile } from 'node:fs/promises';
import { KernelError, messageOf, type MethodImplementations } from '@vorn/kernel';
import { type condaObject, parseEnvironmentError } from '../contracts';
import type { CondaOperations, EnvTarget } from './bridge/condaOperations';
import { condaError } from './condaError';
import { checkCreatePrefix } from './creation/checkCreatePrefix';
import { ImportStaging } from './creation/ImportStaging';
import { mergeEnvsDirs } from './creation/mergeEnvsDirs';
import type { UnfinishedEnvironments } from './creation/UnfinishedEnvironments';
import type { JobQueue } from './jobs/JobQueue';
import { readEnvironmentFile } from './readEnvironmentFile';

/** Walking through all packages is slow, and new ones are rare. */
const REPODATA_LIFETIME_MS = 8 * 60 * 1000;

interface ServiceOptions {
  conda: CondaOperations;
  queue: JobQueue;
  unfinished: UnfinishedEnvironments;
  /** Absent where the program has no place for files. */
  storageFolder: () => string | undefined;
  pickFile: () => Promise<string | null>;
}

export interface CondaService {
  methods: MethodImplementations<typeof condaObject>;
  dispose(): Promise<void>;
}

/** The methods of the conda object: changes are jobs, everything else is read beside them. */
export function createCondaService(options: ServiceOptions): CondaService {
  const { conda, queue, unfinished, storageFolder, pickFile } = options;
  // Made on first use and then shared, because the handles live in its memory: a second instance
  // would know none of those the first gave out.
  let staging: ImportStaging | undefined;
  const openStaging = () => {
    const folder = storageFolder();
    if (!folder) throw new KernelError('BUSINESS', 'Environment file staging is unavailable in this host.');
    return (staging ??= new ImportStaging(folder));
  };

  const findDistributions = () => queue.read('envs.distributions', null, () => conda.findDistributions());
  const targetOf = ({ name, prefix }: EnvTarget) => ({ name, prefix });

  async function readPrefixOptions() {
    // A failed search for distributions counts as none found, so the folders that conda reports
    // are still offered. A failure of `prefixOptions` fails the whole read.
    const [{ envsDirs, channels }, distributions] = await Promise.all([
      conda.prefixOptions(),
      findDistributions().catch(() => []),
    ]);
    return { envsDirs: mergeEnvsDirs(envsDirs, distributions), channels };
  }

  /** Runs a change and answers, with the job's id, when it has ended. */
  async function change<Result>(...job: Parameters<typeof queue.enqueue<Result>>) {
    // A job that fails throws at the `await`, so `forgetDeleted` runs only after a change that
    // succeeded, which may have deleted or replaced a noted environment.
    const { jobId, result } = queue.enqueue(...job);
    const answer = { jobId, result: await result };
    unfinished.forgetDeleted();
    return answer;
  }

  async function make<Result>(target: EnvTarget, create: () => Promise<Result>): Promise<Result> {
    // Noted before the work starts, so that a program that ends midway leaves a trace for
    // `tellLeftOver`.
    const begun = unfinished.begin(target);
    try {
      const result = await create();
      unfinished.finish(begun);
      return result;
    } catch (error) {
      // The code is read back out of the message. After `JOB_CANCELLED` the note stays, so that
      // `tellLeftOver` can still look for a folder left behind. Any other failure but
      // `PROVIDER_NOT_READY`, also one whose message cannot be parsed, drops it.
      const code = parseEnvironmentError(messageOf(error))?.code;
      // The bridge takes back what it fails to make, unless it ends in the middle. Before that, the program calls it off.
      if (code === 'PROVIDER_NOT_READY') await unfinished.remove(begun);
      else if (code !== 'JOB_CANCELLED') unfinished.settle(begun);
      throw error;
    }
  }

  return {
    methods: {
      listEnvironments() {
        unfinished.forgetDeleted();
        return queue.read('envs.list', null, () => conda.list());
      },
      distributions: async () => ({ distributions: await findDistributions() }),

      async createEnvironment(input) {
        const { jobId, result } = await change('envs.create', async (signal) => {
          // Checked inside the job, so that it sees the folder as it is when the job runs and not
          // as it was when the job was enqueued.
          const check = input.prefix === undefined ? undefined : await checkCreatePrefix(input.prefix);
          // Other refusals, such as `not-writable`, still go on to `conda.create`, but without a
          // note.
          if (check?.available === false && ['exists-environment', 'exists-file'].includes(check.reason)) {
            throw condaError('ENV_EXISTS', input.prefix);
          }
          const create = () => conda.create(input, { signal });
          // Whatever lay in that folder before would be removed, too.
          return check?.available === false ? create() : make(input, create);
        });
        return { jobId, environment: result };
      },

      async cloneEnvironment(input) {
        // Only the name is noted, so a later search for the clone goes by that name and by the age
        // of its folder.
        const { jobId, result } = await change('envs.clone', (signal) =>
          make({ name: input.name }, () => conda.clone(input, { signal })),
        );
        return { jobId, environment: result };
      },

      async createEnvironmentFromFile({ stagedHandle, name }) {
        const files = openStaging();
        // This claims the handle, so a second call with it is refused while this one runs. The
        // `finally` gives it up after success and failure alike, so another try has to stage the
        // file again.
        const { stagedPath: file } = await files.resolve(stagedHandle);
        try {
          const { nameInFile } = await import('../shared/nameInFile');
          // Takes the first line that begins with `name:`, such as `name: ml`. It serves only the
          // note: conda gets `name` as the caller gave it, also when that is undefined.
          const nameLine = /^name:.*/m.exec(await readFile(file, 'utf8'))?.[0] ?? '';
          const { jobId, result } = await change('envs.createFromFile', (signal) =>
            make({ name: name ?? nameInFile(nameLine) }, () => conda.createFromFile({ file, name }, { signal })),
          );
          return { jobId, environment: result };
        } finally {
          await files.release(stagedHandle);
        }
      },

      async deleteEnvironment(input) {
        const { jobId } = await change('envs.delete', (signal) => conda.remove(input, { signal }));
        const { name, prefix } = input;
        // Without a name the prefix stands in for it: `{ prefix: '/opt/x' }` is answered with
        // `/opt/x` as both.
        return { jobId, name: name ?? prefix ?? '', ...(prefix !== undefined && { prefix }) };
      },

      pickEnvironmentFile: async () => ({ filePath: await pickFile() }),

      async readEnvironmentFile({ filePath }) {
        // The same bytes are shown and staged. Reading the file a second time could stage
        // something that nobody has seen.
        const bytes = await readEnvironmentFile(filePath);
        const { handle } = await openStaging().stage(bytes);
        return { content: bytes.toString('utf8'), stagedHandle: handle };
      },

      prefixOptions: () => queue.read('envs.prefixOptions', null, readPrefixOptions),
      checkPrefix: ({ prefix }) => checkCreatePrefix(prefix),

      async listPackages(input) {
        const packages = await queue.read('packages.list', targetOf(input), () => conda.listPackages(input));
        return { envName: input.name ?? input.prefix ?? '', packages };
      },

      async installPackages(input) {
        const { jobId, result } = await change('packages.install', (signal) => conda.install(input, { signal }));
        return { jobId, ...result };
      },
      async removePackages(input) {
        const { jobId, result } = await change('packages.remove', (signal) => conda.uninstall(input, { signal }));
        return { jobId, ...result };
      },
      async updatePackages(input) {
        const { jobId, result } = await change('packages.update', (signal) => conda.update(input, { signal }));
        return { jobId, ...result };
      },

      previewUpdate: (input) => queue.read('packages.preview', input, () => conda.previewUpdate(input)),
      previewInstall: (input) => queue.read('packages.previewInstall', input, () => conda.previewInstall(input)),

      listChannels: () => queue.read('channels.list', null, () => conda.listChannels()),
      addChannel: async (input) =>
        (await change('channels.add', (signal) => conda.addChannel(input, { signal }))).result,
      removeChannel: async (input) =>
        (await change('channels.remove', (signal) => conda.removeChannel(input, { signal }))).result,
      resolveChannel: (input) => queue.read('channels.resolve', input, () => conda.resolveChannel(input)),

      async findRepodata({ limit, ...search }) {
        // The limit stays out of the read, which finds everything, so the cut can be told: 50
        // found with a limit of 20 gives 20 and `truncated`, while exactly 20 found is not
        // truncated.
        const found = await queue.read('repodata.find', search, () => conda.findRepodata(search), REPODATA_LIFETIME_MS);
        return { packages: found.slice(0, limit), truncated: found.length > limit };
      },

      cancelJob: ({ jobId }) => ({ jobId, cancelled: queue.cancel(jobId) }),
    },
    // Where no staging was ever opened, there is nothing to dispose of.
    dispose: async () => staging?.dispose(),
  };
}
