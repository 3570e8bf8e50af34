import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { expect, it, onTestFinished } from 'vitest';
import { featureKvStore } from '../platform/stores/featureKvStore';
import { KeptWindows } from './KeptWindows';

it('a window that cannot open again keeps no other from it, and is not tried at the next start; hidden ones come last', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-kept-windows-'));
  onTestFinished(() => removeFolder(folder));
  const opened: string[] = [];
  const windows = {
    getState: () => ({ windows: { 'b/hidden': { hidden: true } } }),
    methods: {
      async open({ view }: { view: string }) {
        if (view === 'a/gone') throw new Error('No window view "a/gone".');
        opened.push(view);
      },
    },
  };
  const kernelSdk = { domainObjects: { get: () => windows }, logger: { warn() {} } };
  const kept = new KeptWindows(featureKvStore(folder, { file: () => {}, folder: () => {} }), kernelSdk as never);
  kept.keep(new Map(['a/gone', 'b/hidden', 'c/pane'].map((view) => [view, { view, title: view, params: {} }])));
  await kept.reopen();
  await kept.reopen();
  expect(opened).toEqual(['c/pane', 'b/hidden']);
});
