import { type DomainObjectHandle, Listeners, type PluginSdk } from '@vorn/kernel';
import {
  activeTabOf,
  bringPaneHere,
  findTabGroup,
  type Pane,
  panesObject,
  parseStoredLayout,
} from '@vorn/plugin-work-sessions/contracts';
import type { PaneSaves } from '../document/FileDocumentController';
import { type FileMove, movedPath, openFilesObject, pathBelow } from '../../contracts';

/** What a pane says of its file. Each read answers how it stands now. */
export interface OpenDocumentAccess {
  /** The absolute path; null while the pane shows the tree. */
  readonly path: string | null;
  readonly dirty: boolean;
  readonly saving: boolean;
  /** Moves the open text to where its file is now. */
  relocate(path: string): void;
  /** Asks the person what becomes of unsaved changes. Answers whether the tab may close. */
  confirmClose(): Promise<boolean>;
}

interface Registration {
  workSessionId: string;
  paneId: string;
  document: OpenDocumentAccess;
}

const keyOf = (workSessionId: string, paneId: string) => `${workSessionId}\0${paneId}`;

/** What the person sees in the pane's place, and where they work: the last one has the keyboard. */
function shownPanes(panes: DomainObjectHandle<typeof panesObject>, workSessionId: string, paneId: string): string[] {
  const { activePaneId, layout: stored } = panes.getState().byWorkSession[workSessionId] ?? {};
  const layout = parseStoredLayout(stored ?? null);
  const group = layout && findTabGroup(layout, paneId);
  return [group && activeTabOf(group)?.id, activePaneId].filter((id) => id !== undefined && id !== null);
}

/** The files that the panes of this window have open. The main process tells it of those in other windows. */
export class OpenFilesRegistry {
  readonly #sdk: Pick<PluginSdk, 'domainObjects'>;
  readonly #registrations = new Map<string, Registration>();
  readonly #saves = new Map<string, PaneSaves>();
  readonly #changes = new Listeners();

  constructor(sdk: Pick<PluginSdk, 'domainObjects'>) {
    this.#sdk = sdk;
  }

  /** What it misses is told with the next change, or when it starts anew: nobody here waits for it. */
  get #openFiles(): DomainObjectHandle<typeof openFilesObject> | null {
    return this.#sdk.domainObjects.get(openFilesObject);
  }

  register(workSessionId: string, paneId: string, document: OpenDocumentAccess): () => void {
    const key = keyOf(workSessionId, paneId);
    const registration = { workSessionId, paneId, document };
    this.#registrations.set(key, registration);
    return () => {
      if (this.#registrations.get(key) !== registration) return;
      this.#registrations.delete(key);
      void this.#openFiles?.methods.forget({ workSessionId, paneId }).catch(() => {});
    };
  }

  /** Where a pane's unsaved file is by now. A view that slept while it was moved has not heard of that. */
  placeOf(workSessionId: string, paneId: string): string | undefined {
    const key = keyOf(workSessionId, paneId);
    return this.#openFiles?.getState().documents.find((pane) => keyOf(pane.workSessionId, pane.paneId) === key)?.path;
  }

  /** They outlive the view that began them. */
  savesOf(workSessionId: string, paneId: string): PaneSaves {
    const key = keyOf(workSessionId, paneId);
    const saves = this.#saves.get(key) ?? { last: Promise.resolve() };
    this.#saves.set(key, saves);
    return saves;
  }

  /** Tells the main process how the pane's file stands now. */
  publishPane(workSessionId: string, paneId: string): void {
    const registration = this.#registrations.get(keyOf(workSessionId, paneId));
    if (registration) this.#publish(registration);
    this.#changes.notify();
  }

  #publish({ workSessionId, paneId, document: { path, dirty, saving } }: Registration): void {
    const pane = { workSessionId, paneId };
    const methods = this.#openFiles?.methods;
    void (path ? methods?.report({ ...pane, path, dirty, saving }) : methods?.forget(pane))?.catch(() => {});
  }

  republish(): void {
    for (const registration of this.#registrations.values()) this.#publish(registration);
  }

  /**
   * A tab with unsaved changes that is not on the screen comes there first: nobody decides about what they don't see.
   * Once it may close, what it covered is back.
   */
  async canClose({ workSessionId, pane }: { workSessionId: string; pane: Pane }): Promise<boolean> {
    const key = keyOf(workSessionId, pane.id);
    const isUnsavedElsewhere = this.#openFiles
      ?.getState()
      .documents.some((other) => keyOf(other.workSessionId, other.paneId) === key && other.dirty);
    const panes = this.#sdk.domainObjects.get(panesObject);
    let covered: string[] = [];
    if (!this.#registrations.has(key) && isUnsavedElsewhere) {
      covered = panes ? shownPanes(panes, workSessionId, pane.id) : [];
      const isHere = () => this.#registrations.get(key)?.document.dirty === true;
      if (!(await bringPaneHere(this.#sdk, { workSessionId, paneId: pane.id }, this.#changes, isHere))) return false;
    }
    const { document } = this.#registrations.get(key) ?? {};
    const mayClose = document?.dirty ? await document.confirmClose() : true;
    if (mayClose) for (const paneId of covered) await panes?.methods.activate({ workSessionId, paneId });
    return mayClose;
  }

  follow({ workSessionId, from, to }: FileMove): void {
    for (const registration of this.#registrations.values()) {
      const below = pathBelow(from, registration.document.path);
      if (registration.workSessionId !== workSessionId || below === undefined) continue;
      registration.document.relocate(movedPath(to, below));
    }
  }

  unsavedUnder(workSessionId: string, path: string): number {
    return this.#under(workSessionId, path).filter(({ dirty }) => dirty).length;
  }

  savingUnder(workSessionId: string, path: string): boolean {
    return this.#under(workSessionId, path).some(({ saving }) => saving);
  }

  #under(workSessionId: string, path: string): Pick<OpenDocumentAccess, 'path' | 'dirty' | 'saving'>[] {
    const here = [...this.#registrations.values()].filter((pane) => pane.workSessionId === workSessionId);
    const elsewhere = (this.#openFiles?.getState().documents ?? []).filter(
      (pane) => pane.workSessionId === workSessionId && !this.#registrations.has(keyOf(workSessionId, pane.paneId)),
    );
    return [...here.map(({ document }) => document), ...elsewhere].filter(
      (document) => pathBelow(path, document.path) !== undefined,
    );
  }
}

/** Keeps the registry and the main process in step, also when either of them was started again. */
export function connectOpenFiles(sdk: PluginSdk, registry: OpenFilesRegistry): void {
  sdk.domainObjects.track(openFilesObject, {
    added(openFiles) {
      openFiles.on('moved', (notice) => registry.follow(notice));
      // Where it has gone again, the next one is told everything.
      openFiles.methods.reset().then(
        () => registry.republish(),
        () => {},
      );
    },
  });
}
