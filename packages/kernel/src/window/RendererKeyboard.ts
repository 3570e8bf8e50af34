import { kernelKeybindingsObject } from '../builtin/app';
import { kernelCommandPoint } from '../builtin/commands';
import type { KernelCore } from '../core/types';
import type { Disposer } from '../disposables';
import { KeybindingService, type SyncedBinding } from '../keys/KeybindingService';
import type { Platform } from '../keys/platform';
import type { KeybindingResolution } from '../keys/resolveKeybindings';
import { Listeners } from '../listeners';
import type { CommandRegistry } from '../commands/CommandRegistry';

/** The key bindings of a window. While a shortcut is being recorded they rest. */
export class RendererKeyboard {
  readonly platform: Platform;
  readonly #core: Pick<KernelCore, 'extensions' | 'contextKeys' | 'kernelSdk'>;
  readonly #service: KeybindingService;
  readonly #listeners: Listeners;
  #isRecording = false;

  constructor(
    core: Pick<KernelCore, 'extensions' | 'contextKeys' | 'kernelSdk'>,
    commands: CommandRegistry,
    platform: Platform,
  ) {
    const { domainObjects, logger } = core.kernelSdk;
    const overrides = () => domainObjects.get(kernelKeybindingsObject)?.getState().overrides ?? {};
    this.platform = platform;
    this.#core = core;
    this.#service = new KeybindingService(commands, platform, overrides);
    this.#listeners = new Listeners((error) => logger.error('A listener of the keyboard failed', error));
    this.#followChanges();
  }

  resolution(): KeybindingResolution {
    return this.#service.resolution();
  }

  /** The chords that run a command now. */
  bindings(): SyncedBinding[] {
    return this.#isRecording ? [] : this.#service.bindings();
  }

  isRecording(): boolean {
    return this.#isRecording;
  }

  setRecording(isRecording: boolean): void {
    if (isRecording === this.#isRecording) return;
    this.#isRecording = isRecording;
    this.#listeners.notify();
  }

  /** Tells whether what has the keyboard edits a text. */
  setInText(isInText: boolean): void {
    if (isInText === this.#service.isInText) return;
    this.#service.isInText = isInText;
    this.#listeners.notify();
  }

  /** The command that the chord runs now. */
  commandOf(chord: string): string | undefined {
    return this.#service.commandOf(chord);
  }

  /** Settles when the chord's command has finished; false when there is none to run. */
  async dispatch(chord: string): Promise<boolean> {
    return !this.#isRecording && this.#service.dispatch(chord);
  }

  /** Tells of everything that may change the bindings. */
  subscribe(listener: () => void): Disposer {
    return this.#listeners.add(listener);
  }

  #followChanges(): void {
    const { extensions, contextKeys, kernelSdk } = this.#core;
    const contextChanged = () => this.#listeners.notify();
    const bindingsChanged = () => {
      this.#service.forgetResolution();
      this.#listeners.notify();
    };
    kernelSdk.domainObjects.track(kernelKeybindingsObject, {
      added(keybindings) {
        bindingsChanged();
        keybindings.subscribe(bindingsChanged);
      },
      removed: bindingsChanged,
    });
    extensions.subscribe((pointId) => {
      if (pointId === kernelCommandPoint.id) bindingsChanged();
    });
    contextKeys.subscribe(contextChanged);
  }
}
