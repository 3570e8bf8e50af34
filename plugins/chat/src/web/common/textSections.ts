import { createContext } from 'react';
import { flushSync } from 'react-dom';

/** Follows the view, and draws those parts of texts that come near it. */
interface TextWindow {
  /** There is another part. */
  schedule(): void;
  /** Whether what is drawn just now stands out of view. Its texts begin as plain words: to read them takes a frame of its own. */
  isUnseen(): boolean;
}

/** Stands around texts whose far parts are let go of, because somebody draws them again. */
export const TextWindowContext = createContext<TextWindow | undefined>(undefined);

/** Some paragraphs of a reply that follow one another. Far from the view they are plain words, as high as they were. */
export const SECTION = '[data-slot="aui_text-section"]';
const DISTANT = '[data-find-distant]';

/** Gives a section the height that it has as words; without one it is drawn. */
type SetHeight = (height: number | undefined) => void;

const sections = new WeakMap<Element, SetHeight>();

export function registerSection(element: Element, setHeight: SetHeight): () => void {
  sections.set(element, setHeight);
  return () => sections.delete(element);
}

export const isDistantSection = (element: Element): boolean => element.matches(DISTANT);

export const takeSectionBack = (element: Element, height: number): void => sections.get(element)?.(height);

export function drawSections(elements: readonly Element[]): void {
  if (elements.length > 0) flushSync(() => elements.forEach((element) => sections.get(element)?.(undefined)));
}

const distantIn = (root: Element) => [...root.querySelectorAll(`${SECTION}${DISTANT}`)];

/** For whoever counts the paragraphs of a message, or looks for one. */
export const drawWhole = (message: Element): void => drawSections(distantIn(message));

/** Who copies a long way has it as it looks. */
export function drawSelected(root: Element): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  drawSections(distantIn(root).filter((section) => selection.containsNode(section, true)));
}
