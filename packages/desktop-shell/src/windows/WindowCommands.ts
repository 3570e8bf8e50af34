import type { DevToolsSession } from '../browser/DevToolsPipe';
import { runEditCommand } from '../browser/runEditCommand';
import type { MenuItem } from '../DesktopShell';
import type { MenuActions } from '../surfaces/menuRoles';
import type { Surfaces } from '../surfaces/Surfaces';
import type { MenuAnchor } from '../surfaces/views';
import { WindowMenus } from '../surfaces/WindowMenus';
import type { FramePlace, WindowFrames } from './WindowFrames';

interface WindowCommandsOptions {
  session: DevToolsSession;
  frames: WindowFrames;
  surfaces: Surfaces;
  /** What is not about the text that the person edits. */
  actions: Omit<MenuActions, 'edit'>;
  editGuest(id: number, command: string): void;
}

/** A window's menus and their keys. What is chosen there happens in the frame where the person asked for it. */
export class WindowCommands {
  /** The frame in which the person last asked for a menu or one of its commands; none for a guest. */
  place: FramePlace | undefined;
  readonly #menus: WindowMenus;

  constructor(private readonly options: WindowCommandsOptions) {
    const { frames, surfaces, actions } = options;
    this.#menus = new WindowMenus(
      surfaces,
      { ...actions, edit: (command) => void this.#edit(command) },
      (chords) => frames.setMenuChords(chords),
      // A page gives the keyboard back to a frame, not to what had it in there.
      async () => this.place && frames.evaluateIn(this.place, 'frameHandle.takeKeyboardBack()'),
    );
  }

  setApplicationMenu(items: readonly MenuItem[]) {
    this.#menus.setApplicationMenu(items);
  }

  openApplicationMenu(place: FramePlace, byKey: boolean): Promise<void> {
    this.place = place;
    return this.#menus.openApplicationMenu(byKey);
  }

  runChord(place: FramePlace, chord: string) {
    this.place = place;
    this.#menus.runChord(chord);
  }

  showMenu(items: readonly MenuItem[], anchor: MenuAnchor): Promise<void> {
    return this.#menus.show(items, anchor);
  }

  /** Runs an editing command where the person's cursor is, also in a frame or a guest. */
  async #edit(command: string): Promise<void> {
    const { session, frames, editGuest } = this.options;
    // What is pasted comes from this window, whoever gets it.
    const isPaste = command.startsWith('Paste');
    const guest = isPaste ? undefined : await frames.evaluate('document.activeElement?.dataset?.guest');
    if (guest) return editGuest(Number(guest), command);
    // A frame with a process of its own gets it only directly.
    await runEditCommand(this.place?.session ?? session, command);
  }
}
