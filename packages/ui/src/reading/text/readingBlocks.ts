/** One paragraph, item, heading, table or code block of a rendered text: its element, for code after that of its header. */
export type ReadingBlock = readonly HTMLElement[];

const MARKDOWN = '.aui-md';
const CODE_HEADER = 'aui-code-header-root';
const NEVER_READ = new Set(['HR', 'BR', 'SCRIPT', 'STYLE', 'TEMPLATE']);
const READ_WITHOUT_WORDS = 'img, svg, table';

const isReadable = (element: HTMLElement): boolean =>
  !NEVER_READ.has(element.tagName) &&
  !element.hidden &&
  (element.textContent.trim() !== '' || element.querySelector(READ_WITHOUT_WORDS) !== null);

const childrenOf = (element: Element) => [...element.children].filter((child) => child instanceof HTMLElement);

function blocksOfText(root: Element): ReadingBlock[] {
  const blocks: ReadingBlock[] = [];
  let header: HTMLElement | undefined;
  for (const child of childrenOf(root)) {
    if (child.classList.contains(CODE_HEADER)) {
      header = child;
      continue;
    }
    const isList = child.tagName === 'UL' || child.tagName === 'OL';
    if (isList) {
      const items = childrenOf(child).filter((item) => item.tagName === 'LI' && isReadable(item));
      blocks.push(...items.map((item) => [item]));
    } else if (isReadable(child)) {
      blocks.push(header ? [header, child] : [child]);
    }
    header = undefined;
  }
  return blocks;
}

/** What is read one after the other in an element, from all rendered texts inside. */
export function readingBlocks(element: Element): ReadingBlock[] {
  const texts = element.matches(MARKDOWN)
    ? [element]
    : [...element.querySelectorAll(MARKDOWN)].filter((text) => !text.parentElement?.closest(MARKDOWN));
  return texts.flatMap(blocksOfText);
}

export function blockExtent(block: ReadingBlock): { top: number; bottom: number } {
  const boxes = block.map((element) => element.getBoundingClientRect());
  return { top: Math.min(...boxes.map(({ top }) => top)), bottom: Math.max(...boxes.map(({ bottom }) => bottom)) };
}

/** -1 when the node stands in none of them. */
export const blockIndexOfNode = (blocks: readonly ReadingBlock[], node: Node | null): number =>
  node ? blocks.findIndex((block) => block.some((element) => element.contains(node))) : -1;

/** The block nearest to a height on the page; of two equally near ones the upper. -1 without blocks. */
export function blockIndexAt(blocks: readonly ReadingBlock[], y: number): number {
  const extentOf = (index: number) => blockExtent(blocks[index] ?? []);
  let first = 0;
  let end = blocks.length;
  while (first < end) {
    const middle = Math.floor((first + end) / 2);
    if (extentOf(middle).bottom >= y) end = middle;
    else first = middle + 1;
  }
  if (first === blocks.length) return blocks.length - 1;
  const { top } = extentOf(first);
  if (first === 0 || top <= y) return first;
  return y - extentOf(first - 1).bottom <= top - y ? first - 1 : first;
}
