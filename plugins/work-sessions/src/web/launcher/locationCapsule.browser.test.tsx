/*
 * Checks that the capsule treats the labels of its fields alike as it gets narrower and wider:
 * they are shown whole or left out together. The real stylesheet is loaded because the result
 * depends on layout. One capsule is rendered again at several widths, for two text sizes.
 */
import '@vorn/ui/styles.css';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LauncherLocationCapsule, LauncherLocationField } from './LauncherLocationCapsule';

const fields = { Workspace: 'my-project', Use: 'Local repository', Branch: 'main' };

test.each([13, 18])(
  'at a text size of %i px the labels of the fields are there whole, or none of them',
  async (size) => {
    await page.viewport(1200, 600);
    const capsule = (width: number) => (
      <div style={{ width, fontSize: size }}>
        <LauncherLocationCapsule>
          {Object.entries(fields).map(([label, value]) => (
            <LauncherLocationField key={label} label={label}>
              <button className="min-w-0 shrink truncate">{value}</button>
            </LauncherLocationField>
          ))}
        </LauncherLocationCapsule>
      </div>
    );
    const { rerender } = await render(capsule(900));
    const shown = () =>
      Object.keys(fields).map((label) => {
        const element = page.getByText(label, { exact: true }).element();
        if (!element.checkVisibility({ visibilityProperty: true })) return 'left out';
        // Both widths are rounded to whole pixels, so a difference of one does not count as cut.
        return element.scrollWidth > element.clientWidth + 1 ? 'cut' : 'whole';
      });
    // The widths go down and up again, so labels that were left out also have to come back.
    for (const width of [900, 380, 600, 440, 360, 900]) {
      await rerender(capsule(width));
      // A set of size one means the three labels are in the same state, whichever it is.
      await expect.poll(() => new Set(shown()).size).toBe(1);
      await expect.poll(shown).not.toContain('cut');
      if (width === 900) await expect.poll(shown).toContain('whole');
      if (width === 360) await expect.poll(shown).toContain('left out');
    }
  },
);
