import type { Suggestions, ViewMessage } from '../guests/messages';

const LIST_STYLE =
  'position:absolute;box-sizing:border-box;overflow-y:auto;max-height:204px;padding:4px 0;border:1px solid var(--border,#8888);border-radius:4px;background:var(--popover,canvas);color:var(--popover-foreground,canvastext);font-size:var(--app-ui-text-size,13px);line-height:1.85;box-shadow:0 4px 12px #0004;cursor:default';
const ROW_STYLE = 'display:flex;gap:16px;justify-content:space-between;padding:0 8px;white-space:nowrap';

/**
 * Shows what a page suggests for a field, below it. The keyboard stays where it is, as the person may go on writing; the
 * list takes only the keys that lead through it.
 */
export function createSuggestions(view: HTMLElement, field: HTMLElement, tell: (message: ViewMessage) => void) {
  const list = document.createElement('div');
  list.role = 'listbox';
  list.ariaLabel = 'Suggestions';
  let marked = -1;

  const mark = (index: number) => {
    marked = index;
    for (const [at, row] of Array.from(list.children).entries()) {
      if (!(row instanceof HTMLElement)) continue;
      row.ariaSelected = String(at === index);
      row.style.background = at === index ? 'color-mix(in oklch,currentcolor 10%,transparent)' : '';
      if (at === index) row.scrollIntoView({ block: 'nearest' });
    }
  };
  const close = () => list.remove();
  const choose = (value: string) => {
    close();
    tell({ kind: 'chosen', value });
  };

  function show({ box, options }: Suggestions) {
    close();
    if (options.length === 0) return;
    const rows = options.map(({ value, label }, index) => {
      const row = document.createElement('div');
      row.role = 'option';
      row.style.cssText = ROW_STYLE;
      row.append(value);
      if (label !== value) {
        const note = document.createElement('span');
        note.style.opacity = '0.7';
        note.append(label);
        row.append(note);
      }
      row.addEventListener('mousemove', () => marked === index || mark(index));
      row.addEventListener('click', () => choose(value));
      return row;
    });
    list.replaceChildren(...rows);
    list.style.cssText = `${LIST_STYLE};left:${box.x}px;min-width:${box.width}px`;
    view.append(list);
    const below = box.y + box.height;
    const isLow = below + list.offsetHeight > view.clientHeight && box.y > list.offsetHeight;
    list.style.top = `${isLow ? box.y - list.offsetHeight : below}px`;
    mark(-1);
  }

  // The page's field keeps the keyboard.
  list.addEventListener('mousedown', (event) => event.preventDefault());
  field.addEventListener('blur', close);
  field.addEventListener('keydown', (event) => {
    const count = list.isConnected ? list.childElementCount : 0;
    if (count === 0 || event.isComposing) return;
    const chosen = list.children[marked]?.firstChild?.textContent;
    if (event.key === 'ArrowDown') mark((marked + 1) % count);
    else if (event.key === 'ArrowUp') mark(marked > 0 ? marked - 1 : count - 1);
    else if (event.key === 'Escape') close();
    else if (event.key === 'Enter' && chosen) choose(chosen);
    else return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });
  return { show };
}
