import type { FieldDescription, ViewMessage } from '../guests/messages';

/** Of a time, the minutes follow the hours. */
const STAYS_OPEN = ['time', 'datetime-local'];

/**
 * Lets the person choose in the browser's own list or calendar: a field like that of the page lies unseen over it. Settles
 * when the person has turned to something else.
 */
export async function choose(
  view: HTMLElement,
  description: FieldDescription,
  tell: (message: ViewMessage) => void,
): Promise<void> {
  const { box, type } = description;
  const field = type === 'select' ? createList(description) : createInput(description);
  field.tabIndex = -1;
  // The list takes its colours from the field, and those of the window around it may be light on white.
  field.style.cssText = `color-scheme:light;color:fieldtext;background:field;position:absolute;left:${box.x}px;top:${box.y}px;width:${box.width}px;height:${box.height}px;margin:0;padding:0;border:0;opacity:0;pointer-events:none`;
  view.append(field);
  // Without a layout there is nothing that a list could stand below.
  field.getBoundingClientRect();
  const tellValue = () => {
    const value = field instanceof HTMLSelectElement ? field.selectedIndex : field.value;
    tell({ kind: 'chosen', value });
  };
  const ended = new Promise<void>((resolve) => {
    field.addEventListener('change', () => {
      tellValue();
      if (!STAYS_OPEN.includes(type)) resolve();
    });
    field.addEventListener('input', () => field instanceof HTMLInputElement && tellValue());
    field.addEventListener('blur', () => resolve());
    field.addEventListener('keydown', (event) => (event as KeyboardEvent).key === 'Escape' && resolve());
  });
  field.focus({ preventScroll: true });
  try {
    field.showPicker();
    await ended;
  } finally {
    field.remove();
  }
}

function createInput({ type, value, limits }: FieldDescription): HTMLInputElement {
  const input = document.createElement('input');
  input.type = type;
  for (const [name, limit] of Object.entries(limits)) input.setAttribute(name, limit);
  input.value = value;
  return input;
}

function createList({ options }: FieldDescription): HTMLSelectElement {
  const list = document.createElement('select');
  let group: HTMLOptGroupElement | undefined;
  for (const { label, group: name, isSelected, isDisabled } of options) {
    const option = new Option(label, undefined, isSelected, isSelected);
    option.disabled = isDisabled;
    if (name === '') group = undefined;
    else if (group?.label !== name) {
      group = document.createElement('optgroup');
      group.label = name;
      list.append(group);
    }
    (group ?? list).append(option);
  }
  return list;
}
