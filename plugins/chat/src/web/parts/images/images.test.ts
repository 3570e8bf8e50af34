/*
 * Checks which pictures count as saved in a turn, which ones a tool call shows, and how file
 * contents and file: addresses are turned into something to load. The parts are plain objects made
 * here, so no server or disk is involved.
 */
import { expect, test } from 'vitest';
import { fileUrlToPath, imageDataUrl } from './imageFiles';
import { imagesSavedInTurn, toolImageAttachments } from './turnImages';

const call = (tool: string, callID: string, input: object, attachments?: object[]) => ({
  type: 'tool',
  tool,
  callID,
  state: { status: 'completed', input, attachments },
});
const png = { url: 'data:image/png;base64,AA', mime: 'image/png', filename: 'a.png' };

test('a turn has the pictures that its tools named and wrote, and no others', () => {
  const parts = [
    call('bash', '1', { command: 'draw > chart.png' }),
    call('write', '2', { filePath: 'Logo.PNG' }),
    call('write', '3', { filePath: 'notes.txt' }),
    { type: 'patch', hash: 'h', files: ['/w/chart.png', '/w/someone-else.png'] },
  ];
  // The bash input names chart.png, so the patch may claim it, but no input names
  // someone-else.png. A written file takes its call's id as revision, a patched one the hash.
  expect(imagesSavedInTurn(parts)).toEqual({
    images: [
      { path: 'Logo.PNG', revision: '2' },
      { path: '/w/chart.png', revision: 'h' },
    ],
    more: 0,
  });
  // Of 14 pictures 12 fit, which leaves 2.
  const many = Array.from({ length: 14 }, (_, index) => call('write', `${index}`, { path: `${index}.svg` }));
  expect(imagesSavedInTurn(many)).toMatchObject({ images: { length: 12 }, more: 2 });
});

test('a picture that the agent saved and then looked at counts once', () => {
  const read = call('read', 'r', { filePath: 'chart.png' }, [png, { url: 'x', mime: 'text/plain' }]);
  expect(toolImageAttachments([read], 'r')).toEqual([{ url: png.url, filename: 'a.png' }]);
  // The relative "chart.png" matches the end of "/w/chart.png", so the call no longer shows its
  // copy.
  const patch = { type: 'patch', hash: 'h', files: ['/w/chart.png'] };
  expect(toolImageAttachments([read, patch], 'r')).toEqual([]);
});

test('files become pictures by what they hold', () => {
  // The "ü" takes two bytes in UTF-8, so this fails if characters are encoded as single bytes.
  expect(imageDataUrl({ type: 'text', content: '<svg>ü' }, 'a.svg')).toBe('data:image/svg+xml;base64,PHN2Zz7DvA==');
  expect(imageDataUrl({ type: 'text', content: 'x' }, 'a.png')).toBeNull();
  expect(imageDataUrl({ type: 'binary', content: 'AA', encoding: 'base64' }, 'a.JPG')).toBe(
    'data:image/jpeg;base64,AA',
  );
  expect(['file:///a%20b.png', 'file:///C:/a.png', 'https://a/b.png'].map(fileUrlToPath)).toEqual([
    '/a b.png',
    'C:/a.png',
    undefined,
  ]);
});
