/*
 * Makes conda environments below one root folder and reuses them while the wanted packages stay
 * the same. `ensureEnvironment` brings a request into a normal form, lets equal requests share one
 * promise and queues the rest; `#ensure` then decides from the disk alone. Two files carry that
 * decision: a mark beside the environment that says a create has not ended well, and a record
 * inside it that lists its packages. What differs from the record, or bears the mark, is removed
 * and created anew.
 */
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { createQueue, type Logger } from '@vorn/kernel';
import { exists } from '@vorn/kernel/files';
import { z } from 'zod';
import { condaRuntimeObject } from '../../contracts';
import type { CondaOperations } from '../bridge/condaOperations';

const ENSURE_FILE = 'fernhold-ensure.json';
/**
 * Channels are not part of the record, so a request that differs in its channels alone is answered
 * with the environment that is there.
 */
const EnsureFile = z.object({ packages: z.array(z.string()) });

/** Searched for what names no channel of its own. */
const DEFAULT_CHANNELS = ['fernhold', 'defaults'];

const EnsureInput = condaRuntimeObject.methods.ensureEnvironment.input;
type EnsureRequest = z.input<typeof EnsureInput>;

interface EnsuredEnvironment {
  condaBinPath: string;
  prefixPath: string;
}

interface RuntimeOptions {
  conda: Pick<CondaOperations, 'create'>;
  logger: Pick<Logger, 'info'>;
  root?: string | undefined;
}

/** Keeps environments for other plugins, apart from the person's own, and makes them when they are wanted. */
export class CondaRuntime {
  readonly #conda: RuntimeOptions['conda'];
  readonly #logger: RuntimeOptions['logger'];
  readonly #envs: string;
  readonly #pending = new Map<string, Promise<EnsuredEnvironment>>();
  readonly #inTurn = createQueue();

  constructor({ conda, logger, root = join(homedir(), '.vorn-zudovuz/conda') }: RuntimeOptions) {
    this.#conda = conda;
    this.#logger = logger;
    this.#envs = join(root, 'envs');
  }

  /** Answers when the environment is there with these packages. Requests run one after another. */
  ensureEnvironment(request: EnsureRequest): Promise<EnsuredEnvironment> {
    const { name, ...given } = EnsureInput.parse(request);
    // Sorted and without duplicates, so that `b, a, b` and `a, b` give the same key here and the
    // same record later.
    const packages = [...new Set(given.packages)].sort();
    // Channels keep their order, those named in the packages first: `a` and `conda-forge::c` give
    // `conda-forge`, `fernhold`, `defaults`. Channels given by the caller replace this whole list.
    const channels = [...new Set(given.channels ?? [...channelsIn(packages), ...DEFAULT_CHANNELS])];
    const key = JSON.stringify([name, packages, channels]);
    const known = this.#pending.get(key);
    if (known) return known;
    // The key goes away after a failure too, so a later equal request tries again instead of
    // getting the old rejection.
    const ensured = this.#inTurn(() =>
      this.#ensure({ name, packages, channels }).finally(() => this.#pending.delete(key)),
    );
    this.#pending.set(key, ensured);
    return ensured;
  }

  async #ensure({ name, packages, channels }: Required<EnsureRequest>): Promise<EnsuredEnvironment> {
    const prefix = join(this.#envs, name);
    // What a failed or killed create leaves looks like an environment. The mark stands until one has succeeded.
    const unfinishedMark = join(this.#envs, `.${name}.unfinished`);
    const ensureFile = join(prefix, ENSURE_FILE);
    const ensured = { condaBinPath: '', prefixPath: prefix };
    const writeEnsureFile = () => writeFile(ensureFile, `${JSON.stringify({ packages })}\n`);

    if (!(await exists(unfinishedMark)) && (await isFolder(join(prefix, 'conda-meta')))) {
      const made = await readPackages(ensureFile);
      // An environment without a readable record is taken over as it is: the wanted packages are
      // written down, not checked against what is installed.
      if (made === undefined) await writeEnsureFile();
      if (made === undefined || isDeepStrictEqual(made.toSorted(), packages)) {
        this.#logger.info(`Reusing conda environment "${name}" at ${prefix}.`);
        return ensured;
      }
    }

    await mkdir(dirname(prefix), { recursive: true });
    // The mark has to be there before the old folder is removed and the create begins. If the
    // process ends or `create` throws anywhere from here on, the mark stays and the next request
    // starts over.
    await writeFile(unfinishedMark, '');
    await rm(prefix, { recursive: true, force: true });
    this.#logger.info(`Creating conda environment "${name}" at ${prefix} from ${channels.join(', ')}.`);
    await this.#conda.create({ name, packages, channels, prefix });
    if (await isFolder(join(prefix, 'conda-meta'))) await writeEnsureFile();
    // Last of all, after the record is written; removed earlier, a stop in between would leave an
    // environment without a record that is then taken over.
    await rm(unfinishedMark, { force: true });
    return ensured;
  }
}

const channelsIn = (packages: readonly string[]) =>
  packages.flatMap((spec) => {
    // `conda-forge::c` splits into a channel and a name. For `a` there is no second part, and for
    // `::c` the channel is empty, so neither adds a channel.
    const [channel = '', name] = spec.split('::');
    return name !== undefined && channel !== '' ? [channel] : [];
  });

const isMissing = (error: unknown) => ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');

async function isFolder(path: string): Promise<boolean> {
  try {
    return (await stat(path)).isDirectory();
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

/** Undefined when there is no record. */
async function readPackages(ensureFile: string): Promise<string[] | undefined> {
  // A missing file, broken JSON and JSON of another shape all count as no record; other read
  // errors go on to the caller.
  try {
    return EnsureFile.safeParse(JSON.parse(await readFile(ensureFile, 'utf8'))).data?.packages;
  } catch (error) {
    if (isMissing(error) || error instanceof SyntaxError) return undefined;
    throw error;
  }
}
