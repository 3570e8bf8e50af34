import { createValue } from '@vorn/kernel';
import type { CleanupDraft, DeletePreview } from '@vorn/plugin-work-sessions/contracts';

export interface CleanupDraftHandle {
  setDraft(draft: CleanupDraft | null): void;
}

/** What the sections of the Cleanup page have not saved yet. */
export class CleanupDraftRegistry {
  readonly #drafts = new Map<string, CleanupDraft>();
  readonly #handles = new Map<string, CleanupDraftHandle>();
  /** Whether anything is unsaved, and whether all of that can be saved. */
  readonly state = createValue({ dirty: false, valid: true });

  /** The section's way to the page, always the same one. */
  handleFor(section: string): CleanupDraftHandle {
    const known = this.#handles.get(section);
    if (known) return known;
    const handle = {
      setDraft: (draft: CleanupDraft | null) => {
        if (draft) this.#drafts.set(section, draft);
        else this.#drafts.delete(section);
        this.#update();
      },
    };
    this.#handles.set(section, handle);
    return handle;
  }

  dirtyDrafts(): CleanupDraft[] {
    return [...this.#drafts.values()].filter(({ dirty }) => dirty);
  }

  discardAll(): void {
    for (const draft of this.dirtyDrafts()) draft.discard();
  }

  #update(): void {
    const drafts = this.dirtyDrafts();
    const [dirty, valid] = [drafts.length > 0, drafts.every((draft) => draft.valid)];
    this.state.set((before) => (dirty === before.dirty && valid === before.valid ? before : { dirty, valid }));
  }
}

/** What saving all drafts would delete at once. */
export async function previewDeletes(registry: CleanupDraftRegistry): Promise<DeletePreview[]> {
  const previews = await Promise.all(registry.dirtyDrafts().map(async (draft) => draft.previewDelete?.()));
  return previews.flatMap((preview) => (preview && preview.count > 0 ? preview : []));
}

export async function saveDrafts(registry: CleanupDraftRegistry): Promise<void> {
  await Promise.all(registry.dirtyDrafts().map((draft) => draft.save()));
}

const list = new Intl.ListFormat('en-US', { type: 'conjunction' });

/** "3 existing sessions and 1 existing worktree" */
export const describeDeletes = (matches: readonly DeletePreview[]): string =>
  list.format(matches.map(({ count, singular, plural }) => `${count} existing ${count === 1 ? singular : plural}`));
