import type { ViewMessage } from '../guests/messages';
import { modifiersOf } from './modifiersOf';

/** What else is dragged in a window, such as its panes, means nothing to a page. */
const isForPage = ({ dataTransfer }: DragEvent) =>
  dataTransfer?.types.some((type) => type === 'Files' || type === 'text/plain') ?? false;

/** Gives the page what is dropped on its picture, where it falls. */
export function listenToDrops(field: HTMLElement, tell: (message: ViewMessage) => void): void {
  field.addEventListener('dragover', (event) => isForPage(event) && event.preventDefault());
  field.addEventListener('drop', (event) => {
    if (!event.dataTransfer || !isForPage(event)) return;
    event.preventDefault();
    event.stopPropagation();
    field.focus({ preventScroll: true });
    const { left, top } = field.getBoundingClientRect();
    const { dataTransfer } = event;
    const paths = Array.from(dataTransfer.files, (file) => globalThis.desktopShell?.pathOfFile(file) ?? '');
    tell({
      kind: 'drop',
      x: (event.clientX - left) * devicePixelRatio,
      y: (event.clientY - top) * devicePixelRatio,
      modifiers: modifiersOf(event),
      // Not as a link: one that falls beside all fields would take the place of the page.
      content: { text: dataTransfer.getData('text/plain'), html: dataTransfer.getData('text/html') },
      files: paths.filter(Boolean),
    });
  });
}
