/** The row of a list that the person clicked, until the keyboard is elsewhere. The next key makes it `:focus-visible`. */
let clickedRow: Element | null = null;

document.addEventListener('focusin', () => (clickedRow = null), true);
document.addEventListener(
  'click',
  ({ detail, target }) => {
    const isByMouse = detail > 0;
    clickedRow = isByMouse && target instanceof Element ? target.closest('[data-sidebar-select]') : null;
  },
  true,
);

/**
 * Who came here by key left the keyboard in a view that is gone, or in the command palette, which still fades away; who
 * came by mouse, on what they clicked.
 */
export function isKeyboardFree(): boolean {
  const focused = document.activeElement;
  return focused === document.body || (focused !== null && (focused === clickedRow || isClosing(focused)));
}

const isClosing = (element: Element): boolean => element.closest('[role=dialog][data-closed]') !== null;
