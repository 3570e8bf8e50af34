/*
 * Shows a message with buttons, and a text field if the view has a text, in a modal layer and
 * answers the index of the pressed button. The layer closes with that index; closing without one,
 * as Escape does, counts as `cancelId`. Focus is left to `begin`, which keeps it on the dialog
 * itself when the box is unexpected.
 */
import type { MessageBoxAnswer, MessageBoxView } from '../surfaces/views';
import type { Kit } from './createKit';

export interface MessageBoxes {
  showMessage(view: MessageBoxView): Promise<MessageBoxAnswer>;
}

export function createMessageBox({ element, icon, openLayer, begin }: Kit): MessageBoxes {
  return {
    async showMessage(view) {
      const title = element('h1', {}, view.message);
      const text = element('div', {}, title);
      if (view.detail) text.append(element('p', { className: 'detail' }, view.detail));
      const field =
        view.text === undefined
          ? undefined
          : element('input', { value: view.text, spellcheck: false, ariaLabel: view.detail || view.message });
      if (field) text.append(field);
      const buttons = view.buttons.map((label, index) =>
        element(
          'button',
          { className: index === view.defaultId ? 'main' : '', onclick: () => box.close(index) },
          label,
        ),
      );
      const box = openLayer<number>(
        { className: 'box', role: 'alertdialog', ariaLabel: view.message, ariaDescription: view.detail },
        element('div', { className: 'message' }, ...(view.icon ? [icon(view.icon, 16)] : []), text),
        // The first button is the one that goes ahead, so it stands last.
        element('footer', {}, ...buttons.toReversed()),
      );
      box.dialog.addEventListener('keydown', (event) => {
        // An Enter that ends an input method's composition does not answer the box.
        if (event.key === 'Enter' && event.target === field && !event.isComposing) box.close(view.defaultId);
        // The buttons stand in reverse, so left means a higher index. With three, right from index
        // 0 gives -1, which `at` reads as index 2.
        const step = { ArrowLeft: 1, ArrowRight: -1 }[event.key];
        const index = buttons.findIndex((button) => button.matches(':focus'));
        if (step && index >= 0) buttons.at((index + step) % buttons.length)?.focus();
      });
      field?.select();
      begin(box.dialog, field ?? buttons[view.defaultId], view.isUnexpected);
      return { button: (await box.closed) ?? view.cancelId, text: field?.value ?? '' };
    },
  };
}
