import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { createQueue } from '@vorn/kernel';
import { readText } from '@vorn/kernel/files';
import { NotebookRequestError, type DependencyStatus } from '@vorn/notebook-client/protocol';
import type { NotebookDocument } from '../documents/NotebookDocument';
import {
  addPip,
  findPython,
  findSystemPython,
  makeEnvironment,
  newPython,
  NO_PYTHON,
  packageFolders,
  type Python,
  watchEnvironmentFiles,
} from './findPython';
import {
  type DeclaredPackages,
  declaredPackages,
  type Installation,
  installPackages,
  KERNEL_PACKAGE,
  listPackages,
  type MissingPackage,
  missingPackages,
  type PackageSource,
  readPlotScript,
} from './packages';

/** Notebooks that start together may get the same Python. On a slow disk two cannot make it at once. */
const inTurn = createQueue();

/** Which Python a notebook has, and which packages it still needs. */
export class NotebookEnvironment {
  readonly #document: NotebookDocument;
  #python?: Python;
  #declared: DeclaredPackages = { conda: [], pypi: [] };
  #missing: MissingPackage[] = [];
  /** What was approved and could not be had. Code that doesn't need it runs all the same. */
  #givenUp = new Set<string>();
  /** Whether somebody ran a cell or agreed to packages. To open a notebook runs nothing of its folder. */
  #mayRun = false;
  /** A sentence about them. */
  problem: string | null = null;
  readonly #onFileChange: () => void;
  #watched?: { folder: string; end: AbortController };

  /** `onFileChange` is told when the folder may need other packages. */
  constructor(document: NotebookDocument, onFileChange: () => void) {
    this.#document = document;
    this.#onFileChange = onFileChange;
  }

  close() {
    this.#watched?.end.abort();
  }

  /** Where the notebook's code runs. */
  get folder(): string {
    return this.#document.folder ?? homedir();
  }

  get python(): Python | undefined {
    return this.#python;
  }

  get missing(): string[] {
    return this.#missing.map(({ spec }) => spec);
  }

  /** From now on the folder's own Python may run. */
  allowToRun() {
    this.#mayRun = true;
  }

  /** Looks at folder and notebook again. */
  async refresh(): Promise<Python> {
    this.#watch();
    const [python, declared] = await Promise.all([
      findPython(this.folder),
      declaredPackages(this.#document.notebook, this.folder),
    ]);
    if (!python) throw new Error(NO_PYTHON);
    const unknown = await readUnknown(python.environment);
    const missing = (await missingPackages(await this.#packageSource(python), declared)).filter(
      ({ spec }) => !this.#givenUp.has(spec) && !unknown.includes(spec),
    );
    this.#python = python;
    this.#declared = declared;
    this.#missing = missing;
    return python;
  }

  #watch() {
    const { folder } = this;
    if (this.#watched?.folder === folder) return;
    this.close();
    const end = new AbortController();
    this.#watched = { folder, end };
    void watchEnvironmentFiles(folder, end.signal, this.#onFileChange);
  }

  /** The Python to start, made now when the folder has none of its own yet. */
  async prepare(): Promise<Python> {
    const python = this.#python ?? (await this.refresh());
    const { environment, executable } = python;
    if (environment) {
      await inTurn(async () => {
        if (!existsSync(executable)) await makeEnvironment(environment);
      });
      await addPip(environment);
    }
    return python;
  }

  /** Packages that could not be had are asked for again. */
  forgetFailures() {
    this.#givenUp.clear();
    this.problem = null;
  }

  /**
   * Installs the packages that were approved. The fingerprint tells whether they still are the same. Those that cannot
   * be had hold back nothing: `problem` names them.
   */
  async install(fingerprint: string, signal: AbortSignal) {
    this.allowToRun();
    await this.refresh();
    this.problem = null;
    if (this.#missing.length === 0) return;
    if (fingerprint !== this.#fingerprint) {
      throw new NotebookRequestError('Other packages are named by now. Look at them again.', 'CHANGED');
    }
    if (!this.#python?.environment || this.#python.isShared) {
      if (this.folder === homedir()) {
        throw new NotebookRequestError('Packages need a folder. Save the notebook into one first.');
      }
      this.#python = newPython(this.folder, (await findSystemPython())!);
    }
    const { executable } = await this.prepare();
    const requirements = this.#missing.map(({ requirement }) => requirement);
    // Without it plotly shows no figure in a notebook, and it does not bring it along. A cell may install plotly later.
    if (requirements.some((requirement) => /^(?:plotly|ipykernel)(?![\w.-])/i.test(requirement))) {
      requirements.push('nbformat');
    }
    const installation = await installPackages(executable, requirements, signal);
    await this.refresh();
    if (this.#missing.length > 0) await this.#giveUp(installation);
  }

  async #giveUp({ failure = '', unknown }: Installation) {
    this.problem = `${this.missing.join(', ')} could not be installed. ${failure}`.trim();
    // Without that one nothing runs. A company's index may have it later, or for whoever is signed in.
    const others = this.#missing.filter(({ spec }) => spec !== KERNEL_PACKAGE);
    for (const { spec } of others) this.#givenUp.add(spec);
    const unknownPackages = others.filter(({ requirement }) => unknown.includes(requirement));
    await rememberUnknown(
      this.#python!.environment!,
      unknownPackages.map(({ spec }) => spec),
    );
    await this.refresh();
  }

  async list() {
    return listPackages(await this.#packageSource(this.#python ?? (await this.refresh())));
  }

  async plotScript() {
    return readPlotScript(await this.#packageSource(this.#python ?? (await this.refresh())));
  }

  get status(): DependencyStatus {
    const { conda, pypi } = this.#declared;
    const needsApproval = this.#missing.length > 0;
    return {
      trust: { needsApproval, status: needsApproval ? 'untrusted' : 'trusted' },
      fingerprint: this.#fingerprint,
      missing: this.missing,
      ...(conda.length > 0 && { conda: { dependencies: conda } }),
      ...(pypi.length > 0 && { uv: { dependencies: pypi } }),
    };
  }

  get #fingerprint(): string {
    return createHash('sha256').update(JSON.stringify(this.#missing)).digest('hex');
  }

  async #packageSource({ executable, environment }: Python): Promise<PackageSource> {
    const exists = existsSync(executable);
    if (exists && (this.#mayRun || !environment)) return { executable };
    const system = await findSystemPython();
    if (!system) throw new Error(NO_PYTHON);
    // A Python that is still to be made will see what the system's has.
    return { executable: system.executable, ...(exists && environment && (await packageFolders(environment))) };
  }
}

/** Lies in a Python's folder, so that nobody is asked again for packages that are not for Python. */
const UNKNOWN_PACKAGES = 'unknown-packages.json';

async function readUnknown(environment: string | null): Promise<string[]> {
  try {
    return environment ? (JSON.parse(await readText(join(environment, UNKNOWN_PACKAGES))) as string[]) : [];
  } catch {
    return [];
  }
}

async function rememberUnknown(environment: string, specs: string[]) {
  if (specs.length === 0) return;
  const all = [...new Set([...(await readUnknown(environment)), ...specs])];
  await writeFile(join(environment, UNKNOWN_PACKAGES), JSON.stringify(all));
}
