import type { ViewMessage } from '../guests/messages';

/**
 * What is selected anywhere reaches the middle button in the page, and what is selected in the page reaches it elsewhere.
 * Answers what is to be called with that.
 */
export function shareSelection(
  field: HTMLTextAreaElement,
  tell: (message: ViewMessage) => void,
): (text: string) => void {
  let isMiddle = false;
  field.addEventListener('mouseup', ({ button }) => {
    isMiddle = button === 1;
    // The browser pastes as soon as all have heard of the button.
    setTimeout(() => (isMiddle = false));
  });
  field.addEventListener(
    'paste',
    (event) => {
      if (!isMiddle) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      const text = event.clipboardData?.getData('text/plain');
      if (text) tell({ kind: 'selection', text });
    },
    { capture: true },
  );

  let selected = '';
  // The browser passes on only what is selected while the person does something. Nobody gets elsewhere without the mouse.
  field.addEventListener('mousemove', () => {
    // What is composed in the field stays.
    if (selected === '' || field.value !== '' || !field.matches(':focus')) return;
    field.value = selected;
    selected = '';
    field.select();
    field.value = '';
  });
  return (text) => (selected = text);
}
