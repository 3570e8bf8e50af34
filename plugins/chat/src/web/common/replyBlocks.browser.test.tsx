/*
 * Checks the way from a scroll position to a paragraph of a reply and back, on real layout. The
 * helpers build transcripts from lines of a fixed height, so that each expected place can be
 * reckoned from the number of lines.
 */
import { readingBlocks } from '@vorn/ui/reading';
import { expect, test } from 'vitest';
import { blockIndexForReplyTarget, replyTargetNearMiddle, replyTargetOfBlock, revealReplyBlock } from './replyBlocks';

const LINE = '<p style="height: 40px; margin: 0">words</p>';
const words = (lines: number) => `<div class="aui-md">${LINE.repeat(lines)}</div>`;
const reply = (id: string, lines: number) =>
  `<div data-message-id="${id}"><div data-reading-surface="reply">${words(lines)}</div></div>`;
/**
 * Without the reading surface around the words, a message does not count as a reply.
 */
const prompt = (id: string, lines: number) => `<div data-message-id="${id}">${words(lines)}</div>`;

function show(html: string): HTMLElement {
  const view = document.createElement('div');
  view.style.cssText = 'height: 200px; overflow-y: auto';
  view.innerHTML = html;
  document.body.replaceChildren(view);
  return view;
}

test('reading begins at the paragraph in the middle of the view, or with the last reply when none is there', () => {
  const view = show(prompt('p1', 10) + reply('a:1', 6) + prompt('p2', 20) + reply('a:2', 2));
  // The first prompt takes 400px, so the reply lies from 400 to 640. The view shows 500 to 700,
  // and its middle, 600, is where block 4 ends.
  view.scrollTop = 500;
  expect(replyTargetNearMiddle(view)).toEqual({ kind: 'reply', messageId: 'a:1', block: 4 });
  // From 800 to 1000 there is only the second prompt, which lies from 640 to 1440, so the last
  // reply is taken.
  view.scrollTop = 800;
  expect(replyTargetNearMiddle(view)).toEqual({ kind: 'reply', messageId: 'a:2', block: 0 });
  expect(replyTargetNearMiddle(show(prompt('p', 1)))).toBeNull();
});

test('the reader finds the paragraph among prompts and replies, else its message, else the end', () => {
  const blocks = readingBlocks(show(prompt('p', 2) + reply('a', 3) + reply('b', 1)));
  const indexOf = (messageId: string, block: number) =>
    blockIndexForReplyTarget(blocks, { kind: 'reply', messageId, block });
  // The blocks are 0 and 1 of p, 2 to 4 of a, and 5 of b. Block 7 of a does not exist, so its
  // first one is taken.
  expect([indexOf('a', 1), indexOf('a', 7), indexOf('p', 0), indexOf('gone', 0)]).toEqual([3, 2, 0, 5]);
  expect(replyTargetOfBlock(blocks[4]!)).toEqual({ kind: 'reply', messageId: 'a', block: 2 });
  // A prompt has no reply blocks to count, so its second paragraph also gives 0.
  expect(replyTargetOfBlock(blocks[1]!)).toEqual({ kind: 'reply', messageId: 'p', block: 0 });
});

test('after reading the view stands at the paragraph, also when its message is drawn only there', async () => {
  const view = show(`<div data-message-id="a" style="height: 900px">plain words</div>${prompt('p', 40)}`);
  view.scrollTop = 2000;
  revealReplyBlock(view, { kind: 'reply', messageId: 'a', block: 5 });
  // The first try found no paragraphs and left another for the next frame, which meets this reply.
  view.firstElementChild!.outerHTML = reply('a', 30);
  const middle = () => {
    const { top } = view.querySelectorAll('p')[5]!.getBoundingClientRect();
    return top + 20 - view.getBoundingClientRect().top;
  };
  await expect.poll(middle).toBe(100);
  // What is drawn above it later does not move it.
  view.insertAdjacentHTML('afterbegin', prompt('p0', 3));
  // Three more lines make paragraph 5 number 8. Centred in 200px, a line of 40px begins at 80.
  await expect.poll(() => view.querySelectorAll('p')[8]!.getBoundingClientRect().top - view.offsetTop).toBe(80);
});
