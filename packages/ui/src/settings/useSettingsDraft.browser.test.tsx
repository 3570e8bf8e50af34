/*
 * Mounts one small section three times against the same page object, and checks the switch and the
 * page's draft after an edit, an unmount and a discard.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Switch } from '@vorn/ui';
import '@vorn/ui/styles.css';
import { useSettingsDraft } from './useSettingsDraft';

test('what was not applied is there again when the page is opened again, until it is discarded', async () => {
  let shown: { discard(): void } | null = null;
  // Stands outside `Section`, so every mount and render sees the same page object.
  const form = { setDraft: (draft: typeof shown) => void (shown = draft) };
  function Section() {
    const { draft, edit } = useSettingsDraft({
      page: form,
      // Off counts as saved: on is a draft, off is none.
      compare: (isOn: boolean) => ({ dirty: isOn, valid: true, patch: isOn, deletes: false }),
      save: async () => {},
      preview: async () => null,
    });
    return <Switch aria-label="Archive" checked={draft ?? false} onCheckedChange={edit} />;
  }
  const isOn = () => expect.element(page.getByRole('switch'));

  const first = await render(<Section />);
  await page.getByRole('switch').click();
  await first.unmount();
  // Unmounting runs the hook's cleanup, which hands the page null.
  expect(shown).toBeNull();

  const second = await render(<Section />);
  await isOn().toBeChecked();
  // The assignment happens in a callback, so TypeScript still takes `shown` for null without the
  // cast.
  (shown as { discard(): void } | null)?.discard();
  await isOn().not.toBeChecked();
  await second.unmount();

  await render(<Section />);
  await isOn().not.toBeChecked();
});
