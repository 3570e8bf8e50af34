import type { PluginSdk } from '@vorn/kernel';
import { expect, test, vi } from 'vitest';
import { EarlyNotices } from './EarlyNotices';

test('files that cannot be used share one notice, also those that are met later', async () => {
  const shown: Record<string, { title: string; detail: string }> = {};
  const post = async ({ id, ...notice }: { id: string; title: string; detail: string }) => void (shown[id] = notice);
  const track = (_object: unknown, { added }: { added(handle: object): void }) => added({ methods: { post } });

  const notices = new EarlyNotices();
  notices.warnOfStore('"a.json" was damaged.', new Error('No record.'));
  notices.warnOfStore('"b.json" can\'t be read.', new Error('Permission denied.'));
  notices.showIn({ domainObjects: { track } as unknown as PluginSdk['domainObjects'] });
  await vi.waitFor(() => expect(Object.keys(shown)).toHaveLength(1));
  notices.warnOfStore('"c.json" was damaged.', new Error('Half a record.'));

  const [notice] = Object.values(shown);
  expect(Object.keys(shown)).toHaveLength(1);
  expect(notice?.title).toBe('3 files could not be used');
  for (const name of ['a.json', 'b.json', 'c.json', 'Permission denied.']) expect(notice?.detail).toContain(name);
});
