import { isRecord, Listeners } from '@vorn/kernel';

export const cueModes = { off: 'Never', smart: "When I'm not looking", always: 'Always' } as const;
export type CueMode = keyof typeof cueModes;

export type Cue = 'done' | 'needsYou';
type CueModes = Record<Cue, CueMode>;

const KEY = 'vorn.workbench.notifications:v1';
/** What an earlier version of the program wrote. */
const LEGACY_KEY = 'vorn-ui:chat-notifications:v2';
const DEFAULTS: CueModes = { done: 'smart', needsYou: 'smart' };

function parse(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text ?? '');
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

const modeOf = (value: unknown): CueMode =>
  typeof value === 'string' && Object.hasOwn(cueModes, value) ? (value as CueMode) : 'smart';
const modesOf = ({ done, needsYou }: Record<string, unknown>): CueModes => ({
  done: modeOf(done),
  needsYou: modeOf(needsYou),
});

function load(storage: Storage): CueModes {
  try {
    const stored = storage.getItem(KEY);
    if (stored !== null) return modesOf(parse(stored));
    const { state } = parse(storage.getItem(LEGACY_KEY));
    const modes = modesOf(isRecord(state) ? state : {});
    storage.setItem(KEY, JSON.stringify(modes));
    return modes;
  } catch {
    return DEFAULTS;
  }
}

/** When the window makes itself heard. Kept in the window's storage. */
export class NotificationSettings {
  readonly #storage: () => Storage;
  readonly #listeners: Listeners;
  #modes: CueModes | undefined;

  constructor(storage: () => Storage = () => localStorage, onError: (error: unknown) => void = () => {}) {
    this.#storage = storage;
    this.#listeners = new Listeners(onError);
  }

  readonly get = (): CueModes => {
    if (!this.#modes) {
      try {
        this.#modes = load(this.#storage());
      } catch {
        this.#modes = DEFAULTS;
      }
    }
    return this.#modes;
  };

  setMode(cue: Cue, mode: CueMode): void {
    this.#modes = { ...this.get(), [cue]: mode };
    try {
      this.#storage().setItem(KEY, JSON.stringify(this.#modes));
    } catch {
      // It holds until the window closes.
    }
    this.#listeners.notify();
  }

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener) as () => void;
}
