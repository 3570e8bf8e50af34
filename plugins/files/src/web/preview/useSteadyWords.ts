import { type RefObject, useLayoutEffect, useRef } from 'react';

interface Reading {
  /** The words of each block. */
  words: (string | null)[];
  /** The first block in view, and how far below the upper edge it begins. */
  first: number;
  offset: number;
}

const blocksOf = (page: Element) => Array.from(page.querySelector('.aui-md')?.children ?? []);

const offsetOf = (block: Element, page: Element) =>
  block.getBoundingClientRect().top - page.getBoundingClientRect().top;

function readingOn(page: Element | null): Reading | undefined {
  if (!page?.scrollTop) return undefined;
  const blocks = blocksOf(page);
  const first = blocks.findIndex((block) => offsetOf(block, page) + block.clientHeight > 0);
  const block = blocks[first];
  return block && { words: blocks.map(({ textContent }) => textContent), first, offset: offsetOf(block, page) };
}

function goOnReading(page: Element, { words, first, offset }: Reading): void {
  const blocks = blocksOf(page);
  const change = blocks.findIndex((block, index) => block.textContent !== words[index]);
  if (change === -1 || change > first) return;
  const block = blocks.slice(change).find(({ textContent }) => textContent === words[first]);
  if (block) page.scrollTop += offsetOf(block, page) - offset;
}

/** What somebody writes further up in a text leaves the person at the words that they read. */
export function useSteadyWords(scroller: RefObject<Element | null>, text: string): void {
  const shown = useRef({ text, reading: undefined as Reading | undefined });
  // The page still shows the old text.
  if (shown.current.text !== text) shown.current = { text, reading: readingOn(scroller.current) };
  useLayoutEffect(() => {
    const { reading } = shown.current;
    // A page that was hidden comes here again with the same text, and the person has read on since.
    shown.current.reading = undefined;
    if (scroller.current && reading) goOnReading(scroller.current, reading);
  }, [scroller, text]);
}
