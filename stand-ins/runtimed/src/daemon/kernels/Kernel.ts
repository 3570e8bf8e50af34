import { spawn, type ChildProcess } from 'node:child_process';
import { randomBytes, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import type { Dealer, Subscriber } from 'zeromq';
import { decodeMessage, encodeMessage, glanceAt, type KernelMessage } from './jupyterMessages';

export interface KernelOptions {
  python: string;
  cwd: string;
  environment: NodeJS.ProcessEnv;
  /** Where the kernels' sockets lie. A socket's whole path ends at 107 bytes. */
  socketFolder: string;
  /** Ends the start. */
  signal?: AbortSignal;
}

export interface ExecuteOutcome {
  status: 'ok' | 'error' | 'aborted';
  executionCount?: number;
  /** Code that the cell has written for the person, as `%load` does. */
  written?: WrittenCode[];
}

export interface WrittenCode {
  text: string;
  /** Takes the place of what the cell holds. */
  replace: boolean;
}

const START_TIMEOUT_MS = 60_000;
/** The kernel reports the end of a cell twice. After the reply, the other report may be lost among much output. */
const LOST_REPORT_MS = 3_000;
/** A kernel that was asked to end is killed after this. */
const END_TIMEOUT_MS = 1_000;

/**
 * What lies beside the notebook is run by nobody but its cells. So Python enters that folder only to make the shell, which
 * remembers where it began, and looks for modules there only once all that it loads by itself is loaded. The kernel ends
 * with this process, however that ends. It loads no debugger, which nobody here asks for and which takes a fifth of its
 * start. A cell may still do so.
 */
const START_KERNEL = `
import ctypes, importlib.util, os, sys, tempfile, warnings
if sys.platform == "linux":
    ctypes.CDLL(None).prctl(1, 9)
if sys.path[:1] == [""]:
    sys.path.pop(0)
sys.modules["debugpy"] = None
from ipykernel import kernelapp
del sys.modules["debugpy"]
folder = sys.argv.pop()

# Packages such as tqdm know a notebook by this name.
class IPKernelApp(kernelapp.IPKernelApp):
    def init_kernel(self):
        os.chdir(folder)
        # On many network drives nothing can be locked, and the first cell would wait half a minute for its history.
        try:
            with tempfile.TemporaryFile(dir=self.ipython_dir) as file:
                if hasattr(os, "lockf"):
                    os.lockf(file.fileno(), os.F_TLOCK, 0)
        except OSError:
            self.config.HistoryManager.setdefault("hist_file", ":memory:")
        super().init_kernel()

    def init_path(self):
        pass

app = IPKernelApp.instance()
app.initialize()
# Else the first completion, command or error loads them.
for name in "jedi", "pexpect", "stack_data":
    try:
        __import__(name)
    except Exception:
        pass
kernelapp.IPKernelApp.init_path(app)

# After "from package import" it loads that module, whose warnings would stand below another cell.
complete = app.kernel.do_complete
def complete_quietly(*place):
    with warnings.catch_warnings():
        warnings.simplefilter("ignore")
        return complete(*place)
app.kernel.do_complete = complete_quietly

# A bar of tqdm for notebooks is a widget as soon as a package for those is there. Nothing draws them here. "tqdm.auto"
# takes its bars from the second module.
class TextBars:
    @classmethod
    def find_spec(cls, name, path=None, target=None):
        if name in ("tqdm.notebook", "tqdm.autonotebook"):
            return importlib.util.spec_from_loader(name, cls)

    create_module = staticmethod(lambda spec: None)

    @staticmethod
    def exec_module(module):
        from tqdm.std import tqdm
        class TextBar(tqdm):
            # A widget's width may be "100%".
            def __init__(self, *values, ncols=None, display=True, **options):
                super().__init__(*values, **options)
        module.tqdm = module.tqdm_notebook = TextBar
        module.trange = module.tnrange = lambda *ends, **options: TextBar(range(*ends), **options)
        module.__all__ = ["tqdm", "tqdm_notebook", "trange", "tnrange"]
sys.meta_path.insert(0, TextBars)

# A plot's own white is for its file. Here it stands on the notebook's ground; any colour that somebody chose stays.
from IPython.core import pylabtools
draw = pylabtools.print_figure
def draw_here(figure, *place, **options):
    if figure.get_facecolor() == (1, 1, 254 / 255, 1):
        options.setdefault("facecolor", "none")
    return draw(figure, *place, **options)
pylabtools.print_figure = draw_here
app.start()
`;

const CHANNELS = { shell: 1, iopub: 2, stdin: 3, control: 4, hb: 5 };

/** After so long, whoever else waits has a turn. Else a person could not stop a cell that prints faster than this reads. */
const TURN_MS = 20;

interface Listener {
  /** Whether messages of this type need not be read. */
  leavesOut?(type: unknown): boolean;
  take(message: KernelMessage): void;
}

/** One running Python. It answers cells one after another. */
export class Kernel {
  /** Settles when the process has ended, with what it last wrote of its errors. */
  readonly ended: Promise<string>;
  #hasEnded = false;
  #begun: Promise<void> = Promise.resolve();
  readonly #session = randomUUID();
  readonly #replies = new Map<string, (message: KernelMessage) => void>();
  readonly #outputs = new Map<string, Listener>();
  /** Threads speak in the name of what was asked last, even of a completion. That belongs to the latest cell. */
  #latestOutput?: Listener;

  readonly #process: ChildProcess;
  readonly #key: string;
  readonly #shell: Dealer;
  readonly #control: Dealer;

  private constructor(
    process: ChildProcess,
    key: string,
    shell: Dealer,
    control: Dealer,
    iopub: Subscriber,
    removeFiles: () => Promise<void>,
  ) {
    this.#process = process;
    this.#key = key;
    this.#shell = shell;
    this.#control = control;
    let errors = '';
    process.stderr!.on('data', (chunk: Buffer) => (errors = (errors + chunk.toString()).slice(-4_000)));
    this.ended = new Promise((resolve) => {
      const finish = () => {
        if (this.#hasEnded) return;
        this.#hasEnded = true;
        for (const socket of [shell, control, iopub]) socket.close();
        void removeFiles();
        resolve(errors.trim());
      };
      process.on('exit', finish);
      process.on('error', (error) => {
        errors = error.message;
        finish();
      });
    });
    void this.#readReplies(shell);
    void this.#readReplies(control);
    void this.#readOutputs(iopub);
  }

  /** Answers when it takes cells. Fails with what Python wrote when it ends before. */
  static async start({ python, cwd, environment, socketFolder, signal }: KernelOptions): Promise<Kernel> {
    if (!existsSync(cwd)) throw new Error(`The folder ${cwd} is gone. Save the notebook into another one.`);
    // Most daemons never run a cell.
    const zeromq: typeof import('zeromq') = createRequire(import.meta.url)('zeromq');
    await mkdir(socketFolder, { recursive: true, mode: 0o700 });
    signal?.throwIfAborted();
    const name = join(socketFolder, randomBytes(4).toString('hex'));
    const key = randomBytes(32).toString('hex');
    const connection = {
      transport: 'ipc',
      ip: name,
      key,
      signature_scheme: 'hmac-sha256',
      ...Object.fromEntries(Object.entries(CHANNELS).map(([channel, number]) => [`${channel}_port`, number])),
    };
    await writeFile(`${name}.json`, JSON.stringify(connection), { mode: 0o600 });
    const child = spawn(python, ['-c', START_KERNEL, '-f', `${name}.json`, cwd], {
      cwd: socketFolder,
      env: environment,
      stdio: ['ignore', 'ignore', 'pipe'],
      // A group of its own: an interrupt reaches what the cell started, too.
      detached: true,
    });
    const shell = new zeromq.Dealer({ linger: 0 });
    const control = new zeromq.Dealer({ linger: 0 });
    const iopub = new zeromq.Subscriber({ linger: 0, receiveHighWaterMark: 0 });
    iopub.subscribe();
    const address = (channel: keyof typeof CHANNELS) => `ipc://${name}-${CHANNELS[channel]}`;
    shell.connect(address('shell'));
    control.connect(address('control'));
    iopub.connect(address('iopub'));
    const removeFiles = async () => {
      const files = [`${name}.json`, ...Object.values(CHANNELS).map((number) => `${name}-${number}`)];
      await Promise.all(files.map((file) => rm(file, { force: true })));
    };
    const kernel = new Kernel(child, key, shell, control, iopub, removeFiles);
    const kill = () => kernel.kill();
    signal?.addEventListener('abort', kill);
    await kernel.#waitUntilReady();
    signal?.removeEventListener('abort', kill);
    signal?.throwIfAborted();
    return kernel;
  }

  get isRunning() {
    return !this.#hasEnded;
  }

  /** Runs code; all that it puts out arrives before the answer, but for what its threads and tasks say later. */
  async execute(code: string, output: Listener): Promise<ExecuteOutcome> {
    const content = {
      code,
      silent: false,
      store_history: true,
      user_expressions: {},
      allow_stdin: false,
      // Python would refuse what comes in the next moment. What waits is dropped here.
      stop_on_error: false,
    };
    const idle = createMoment();
    const begun = createMoment();
    this.#begun = begun.came;
    const { reply } = this.#ask(this.#shell, 'execute_request', content, {
      leavesOut: (type) => output.leavesOut?.(type) ?? false,
      take(message) {
        if (message.header.msg_type === 'execute_input') begun.come();
        if (message.header.msg_type !== 'status') output.take(message);
        else if (message.content.execution_state === 'idle') idle.come();
      },
    });
    this.#latestOutput = output;
    const lostReport = () => sleep(LOST_REPORT_MS, undefined, { ref: false });
    // Stopped before its first line, a cell is given up without a reply.
    const answer = await Promise.race([reply, this.ended, idle.came.then(lostReport)]);
    if (answer === undefined || typeof answer === 'string') return { status: 'aborted' };
    await Promise.race([idle.came, lostReport(), this.ended]);
    // What `name?` answers: Python means it for a reader beside the cell.
    for (const { data } of payloadsOf(answer, 'page')) {
      output.take({
        ...answer,
        header: { ...answer.header, msg_type: 'display_data' },
        content: { data, metadata: {} },
      });
    }
    return {
      status: answer.content.status as ExecuteOutcome['status'],
      executionCount: answer.content.execution_count as number | undefined,
      written: payloadsOf(answer, 'set_next_input') as unknown as WrittenCode[],
    };
  }

  /** The content of the reply, or undefined when the kernel ended first. */
  async request(type: string, content: object): Promise<Record<string, unknown> | undefined> {
    const answer = await Promise.race([this.#ask(this.#shell, `${type}_request`, content).reply, this.ended]);
    return typeof answer === 'string' ? undefined : answer.content;
  }

  /** Stops the cell. While Python rests it does not listen, so this waits until it has begun. */
  interrupt() {
    void this.#begun.then(() => this.#signal('SIGINT'));
  }

  /** Ends it, by force when it does not end by itself. */
  async end(): Promise<void> {
    if (this.#hasEnded) return;
    this.#ask(this.#control, 'shutdown_request', { restart: false });
    await Promise.race([this.ended, sleep(END_TIMEOUT_MS, undefined, { ref: false })]);
    this.kill();
    await this.ended;
  }

  /** Also what it started. */
  kill() {
    this.#signal('SIGKILL');
  }

  #signal(signal: NodeJS.Signals) {
    const { pid } = this.#process;
    if (pid === undefined) return;
    try {
      process.kill(-pid, signal);
    } catch {
      // The group is gone.
    }
  }

  async #waitUntilReady() {
    // Until the output socket has answered too, the first results would be lost.
    const deadline = Date.now() + START_TIMEOUT_MS;
    let isReady = false;
    while (!isReady) {
      if (Date.now() > deadline) {
        this.kill();
        throw new Error('Python did not answer within a minute.');
      }
      const heard = new Promise<boolean>((resolve) => {
        this.#ask(this.#shell, 'kernel_info_request', {}, { take: () => resolve(true) });
      });
      const answer = await Promise.race([heard, sleep(200, false, { ref: false }), this.ended]);
      if (typeof answer === 'string') {
        // The last line names the error; those before it lead there.
        throw new Error(`Python could not start. ${answer.split('\n').at(-1)}`.trim());
      }
      isReady = answer;
    }
    this.#outputs.clear();
    this.#replies.clear();
  }

  #ask(socket: Dealer, type: string, content: object, output?: Listener) {
    const { id, parts } = encodeMessage(this.#key, this.#session, type, content);
    if (output) this.#outputs.set(id, output);
    const reply = new Promise<KernelMessage>((resolve) => this.#replies.set(id, resolve));
    // A socket takes one message at a time.
    this.#sending = this.#sending.then(() => socket.send(parts)).catch(() => {});
    return { id, reply };
  }
  #sending: Promise<void> = Promise.resolve();

  async #readReplies(socket: AsyncIterable<Buffer[]>) {
    for await (const parts of socket) {
      const message = decodeMessage(this.#key, parts);
      const id = message?.parent_header.msg_id;
      if (!id) continue;
      this.#replies.get(id)?.(message);
      this.#replies.delete(id);
    }
  }

  async #readOutputs(socket: AsyncIterable<Buffer[]>) {
    let turnEnd = performance.now() + TURN_MS;
    for await (const parts of socket) {
      const { type, parentId } = glanceAt(parts);
      const listener = this.#outputs.get(String(parentId)) ?? this.#latestOutput;
      // Python may print faster than all of it can be read, and what waits would fill the memory.
      if (listener?.leavesOut?.(type)) continue;
      try {
        const message = decodeMessage(this.#key, parts);
        if (message?.parent_header.msg_id) listener?.take(message);
      } catch (error) {
        // It costs this result, and not all that come after it. The daemon's log tells of it.
        void Promise.reject(error);
      }
      if (performance.now() < turnEnd) continue;
      await nextTurn();
      turnEnd = performance.now() + TURN_MS;
    }
  }
}

/** What Python asks of the program around it. */
const payloadsOf = ({ content }: KernelMessage, kind: string) =>
  ((content.payload ?? []) as Record<string, unknown>[]).filter(({ source }) => source === kind);

function createMoment() {
  let come!: () => void;
  const came = new Promise<void>((resolve) => (come = resolve));
  return { came, come };
}
