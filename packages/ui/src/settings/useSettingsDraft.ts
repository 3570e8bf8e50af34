import { useEffect, useState } from 'react';

/** How a draft differs from what is saved. */
export interface DraftComparison<Patch> {
  dirty: boolean;
  valid: boolean;
  patch: Patch;
  /** Saving may delete something at once, so the person is to be asked. */
  deletes: boolean;
}

interface SettingsDraft<Preview> {
  dirty: boolean;
  valid: boolean;
  save: () => Promise<void>;
  discard: () => void;
  previewDelete: () => Promise<Preview | null>;
}

interface SettingsDraftOptions<Form, Patch, Preview> {
  /** The page that saves the drafts of all its sections at once. */
  page: { setDraft: (draft: SettingsDraft<Preview> | null) => void };
  compare: (form: Form) => DraftComparison<Patch>;
  save: (patch: Patch) => Promise<unknown>;
  /** What saving would delete at once. */
  preview: (patch: Patch) => Promise<Preview | null>;
}

/** Holds what a section of a settings page shows and has not saved. An edit that restores what is saved leaves no draft. */
export function useSettingsDraft<Form, Patch, Preview>(options: SettingsDraftOptions<Form, Patch, Preview>) {
  const { page, compare, save, preview } = options;
  const [draft, setDraft] = useState<Form>();
  useEffect(() => () => page.setDraft(null), [page]);

  const discard = () => {
    setDraft(undefined);
    page.setDraft(null);
  };
  const edit = (form: Form) => {
    const { dirty, valid, patch, deletes } = compare(form);
    if (!dirty) return discard();
    setDraft(form);
    page.setDraft({
      dirty,
      valid,
      discard,
      async save() {
        if (!valid) return;
        await save(patch);
        discard();
      },
      previewDelete: async () => (valid && deletes ? preview(patch) : null),
    });
  };
  return { draft, edit };
}
