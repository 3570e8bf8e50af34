import type { KernelProcess } from '../definitions/domainObjects';
import type { Disposer } from '../disposables';
import { KernelError } from '../errors';

/** A small JSON record on disk; what it does not hold reads as its default. */
export interface KvStore<T extends object> {
  /** A copy of the whole record. */
  snapshot(): T;
  get<Key extends keyof T>(key: Key): T[Key];
  /** Lays the given keys over the record and answers a copy of it. Absent values are left as they were. */
  set(partial: Partial<T>): T;
  clear(): void;
}

export interface PluginStorage {
  /** The plugin's storage folder. */
  readonly dir: string;
  kv<T extends object>(options: { namespace?: string; defaults: T }): KvStore<T>;
}

/** Files below the plugin's own file root; all paths are relative to it. */
export interface PluginFiles {
  readFile(path: string): Promise<string>;
  writeFile(path: string, text: string): Promise<void>;
  exists(path: string): Promise<boolean>;
  mkdir(path: string): Promise<void>;
  readdir(path: string): Promise<string[]>;
  remove(path: string): Promise<void>;
}

export type ProtocolHandler = (request: Request) => Response | Promise<Response>;

export type SecurityProfile = 'active-untrusted-content' | 'html-render-content';

/** Pages that a plugin shows inside frames, under a host of their own. The keys of the maps are URL paths. */
export interface EmbeddedHost {
  host: string;
  /** An absolute folder of static files. */
  root?: string;
  /** HTML texts. */
  documents?: Readonly<Record<string, string>>;
  /** Answered as JSON. */
  routes?: Readonly<Record<string, (request: { origin: string }) => unknown>>;
  securityProfiles?: Readonly<Record<string, SecurityProfile>>;
  /** Web permissions that the pages are granted. */
  permissions?: readonly string[];
}

export interface BrowserGuestState {
  webContentsId: number;
  /** Empty while the guest shows no page. */
  url: string;
  title: string;
  /** A `data:` URL, or empty. */
  faviconUrl: string;
  loading: boolean;
  canGoBack: boolean;
  canGoForward: boolean;
  zoomFactor: number;
  /** The last load of the page failed. */
  failure?: { code: number; description: string };
}

export interface BrowserGuestHandle {
  readonly webContentsId: number;
  /** A failed load arrives as `failure` in the state. */
  navigate(url: string): void;
  goBack(): void;
  goForward(): void;
  reload(): void;
  hardReload(): void;
  zoomIn(): void;
  zoomOut(): void;
  resetZoom(): void;
  openDevTools(): void;
  /** Asks the person first, where the page would when somebody leaves it. */
  mayClose(): Promise<boolean>;
  dispose(): void;
}

/** Drives the web pages that browser panes show. */
export interface BrowserHost {
  readonly partition: string;
  initialize(): void | Promise<void>;
  /**
   * Decides which local files may be shown, by their absolute real paths: those for which it answers folders. Their pages load
   * what lies in these, and nothing else of this computer.
   */
  serveLocalFiles(authorize: (path: string) => Promise<readonly string[]>): void;
  /** Whether files that pages offer are on their way. */
  isReceiving(): boolean;
  /** How many pages, seen or not, would ask before somebody leaves them: of all, or of one. Answers soon, also when some are busy. */
  countUnsaved(webContentsId?: number): Promise<number>;
  /** Whether a guest is still there, seen or not. */
  isOpen(webContentsId: number): boolean;
  /** What a guest shows, seen or not, has another address now: it goes on under that, with all that was entered in it. */
  rename(webContentsId: number, url: string): void;
  /** Ends a guest, also one that waits unseen. */
  end(webContentsId: number): void;
  attach(webContentsId: number, onState: (state: BrowserGuestState) => void): Promise<BrowserGuestHandle>;
}

/** What the main process offers one plugin. The last three are there when its manifest declares what they need. */
export interface HostServices {
  storage: PluginStorage;
  fs: PluginFiles;
  net: { fetch: typeof fetch };
  assets: {
    /** The absolute path of a file or folder below `resources/` of the plugin's package. */
    resolve(path: string): string;
  };
  environment?: {
    /** Settles, and never fails, once the environment of the user's login shell is in place. */
    ready(): Promise<void>;
  };
  /** Tells the person of a file that could not be used, and why. */
  warnOfFile?: (sentence: string, reason?: unknown) => void;
  protocol?: { handle(scheme: string, handler: ProtocolHandler): Disposer };
  embeddedHosts?: { register(host: EmbeddedHost): Disposer };
  browser?: BrowserHost;
}

interface HostServicesHolder {
  readonly process: KernelProcess;
  readonly host: Partial<HostServices>;
}

/** What the main process offers the plugin behind an SDK or a context. */
export function hostServicesOf({ process, host }: HostServicesHolder): HostServices {
  if (process === 'main') return host as HostServices;
  throw new KernelError('UNAVAILABLE', 'Host services are only available in the main process.');
}

/** Settles once child processes can be started with the environment of the user's login shell. */
export async function whenEnvironmentReady(holder: HostServicesHolder): Promise<void> {
  await hostServicesOf(holder).environment?.ready();
}
