/*
 * Draws a dialog for picking files, folders or a name, one folder at a time, and reports the next
 * thing the person does. It reads no folder itself: an action such as going elsewhere or changing
 * the filter settles the promise of showFolder, and the caller shows the next view with another
 * call. The open layer and the pending answer outlive a view, while the selection, the anchor and
 * the typed match begin anew with each drawing. Closing the layer answers null.
 */
import type { FolderAction, FolderEntry, FolderView } from '../surfaces/views';
import type { Kit, OpenLayer } from './createKit';

export interface FileChooser {
  /** Shows a folder, in the open chooser if there is one, and answers what the person does next; null ends it. */
  showFolder(view: FolderView): Promise<FolderAction | null>;
  /**
   * Resolves when the layer has closed, or straight away if none is open.
   */
  closeChooser(): Promise<void>;
}

export function createFileChooser({ element, icon, openLayer, begin }: Kit): FileChooser {
  let layer: OpenLayer<never> | undefined;
  // Settles the promise of the latest showFolder. A promise settles once, so a second action on
  // the same view has no effect.
  let answer: (action: FolderAction | null) => void = () => {};

  function open({ title }: FolderView) {
    const opened = openLayer<never>({ className: 'box chooser', ariaLabel: title });
    // Runs however the layer closes. Forgetting the layer lets the next showFolder open a new one;
    // the null is ignored if the view was answered already.
    void opened.closed.then(() => {
      layer = undefined;
      answer(null);
    });
    return opened;
  }

  function draw(view: FolderView, { dialog }: OpenLayer<never>) {
    const meaning = view.picks === 'name' ? 'Name' : 'Name or path';
    const field = element('input', {
      value: view.name,
      spellcheck: false,
      ariaLabel: meaning,
      placeholder: meaning,
      // Read out with the field, which has the keyboard in each folder that opens.
      ariaDescription: view.path,
    });
    // The path is passed on unresolved: the name of an entry, ".." or "~".
    const go = (path: string) => answer({ kind: 'go', path });
    const chosen = new Set<FolderEntry>();
    // Where a range begins, and the row that Tab leads to. Indexes are the same in rows and
    // view.entries.
    let anchor = 0;
    /** The entry that the typed letters mean. */
    let match: FolderEntry | undefined;

    // --- the list ----------------------------------------------------------------------------------------------------

    const rows = view.entries.map((entry, index) => {
      const row = element(
        'div',
        { className: 'entry', role: 'option', tabIndex: index === 0 ? 0 : -1, ariaSelected: 'false' },
        icon(entry.isFolder ? 'folder' : 'file', 14),
        element('span', { className: 'name' }, entry.name),
        element('span', { className: 'changed' }, entry.changed),
      );
      row.addEventListener('click', (event) => choose(index, event));
      row.addEventListener('dblclick', () => activate(entry));
      return row;
    });
    const list = element('div', { className: 'entries', role: 'listbox', ariaLabel: view.path }, ...rows);
    list.ariaMultiSelectable = String(view.multiple);
    if (rows.length === 0) list.append(element('p', { className: 'detail' }, 'Nothing to show here.'));

    // With picks "folders" only folders count, otherwise only files; entries of the other kind can
    // still be selected and opened.
    const isPickable = ({ isFolder }: FolderEntry) => isFolder === (view.picks === 'folders');
    const showChosen = () =>
      rows.forEach((row, position) => {
        row.ariaSelected = String(chosen.has(view.entries[position]!));
        // Tab leads to one of them, the arrow keys to the others.
        row.tabIndex = position === anchor ? 0 : -1;
      });
    // A plain click replaces the selection, Ctrl toggles one entry, Shift adds a range. With the
    // anchor at 2, Shift on 5 adds entries 2 to 5 and leaves the anchor at 2, so that the next
    // range begins there too. Without view.multiple the modifiers change nothing.
    function choose(index: number, { shiftKey, ctrlKey }: { shiftKey: boolean; ctrlKey: boolean }) {
      const entry = view.entries[index];
      if (!entry) return;
      const isRange = view.multiple && shiftKey;
      if (!(view.multiple && (ctrlKey || shiftKey))) chosen.clear();
      if (isRange) {
        for (const other of view.entries.slice(Math.min(anchor, index), Math.max(anchor, index) + 1)) chosen.add(other);
      } else {
        anchor = index;
        if (!chosen.delete(entry)) chosen.add(entry);
      }
      // A choice made in the list overrides what the typed letters meant, which finish would
      // otherwise prefer.
      match = undefined;
      showChosen();
      rows[index]?.focus();
      const names = [...chosen].filter(isPickable).map(({ name }) => name);
      // Two names become "a.txt" "b.txt", each in quotes. If nothing pickable is chosen, the field
      // keeps its text.
      if (names.length > 0) field.value = names.length === 1 ? names[0]! : names.map((name) => `"${name}"`).join(' ');
    }
    function activate(entry: FolderEntry) {
      if (entry.isFolder) go(entry.name);
      else answer({ kind: 'choose', names: [entry.name] });
    }
    /** Chooses what begins with the typed letters; a path chooses nothing here. */
    function findTyped() {
      const typed = field.value.toLowerCase();
      const names = view.entries.map(({ name }) => name.toLowerCase());
      const exact = names.indexOf(typed);
      // An exact name wins over an earlier one that merely begins alike: "data" finds data even
      // behind data.old. Empty text must skip the search by beginning, since every name begins
      // with it and the first entry would be chosen.
      const index = typed === '' || exact >= 0 ? exact : names.findIndex((name) => name.startsWith(typed));
      match = view.entries[index];
      chosen.clear();
      if (match) {
        chosen.add(match);
        anchor = index;
        rows[index]?.scrollIntoView({ block: 'nearest' });
      }
      showChosen();
    }
    list.addEventListener('keydown', (event) => {
      const index = rows.findIndex((row) => row.matches(':focus'));
      const entry = view.entries[index];
      const step = { ArrowDown: 1, ArrowUp: -1, PageDown: 10, PageUp: -10, Home: -rows.length, End: rows.length }[
        event.key
      ];
      // Steps count from the focused row and are clamped: of 25 rows, PageDown on index 20 leads
      // to 24, and Home and End overshoot on purpose. The event is handed on for its Shift key,
      // which widens the range from the anchor.
      if (step) choose(Math.max(0, Math.min(index + step, rows.length - 1)), event);
      else if (event.key === 'Enter' && entry) activate(entry);
      else if (event.key === 'Backspace') go('..');
      else if (event.key === ' ') choose(index, { shiftKey: false, ctrlKey: true });
      else if (event.key.length === 1 && !event.ctrlKey && !event.altKey) {
        if (view.picks !== 'name') {
          // The letter goes into the field, which looks for it.
          field.focus();
          // Selected text is replaced by the letter. The return leaves out preventDefault, or the
          // browser would not type it.
          field.select();
          return;
        }
        const begins = ({ name }: FolderEntry) => name.toLowerCase().startsWith(event.key.toLowerCase());
        // Looks below the focused row first, then from the top, so pressing a letter repeatedly
        // goes round all names that begin with it.
        const next = view.entries.findIndex((other, position) => position > index && begins(other));
        choose(next >= 0 ? next : view.entries.findIndex(begins), { shiftKey: false, ctrlKey: false });
      } else return;
      event.preventDefault();
    });

    // --- around it ---------------------------------------------------------------------------------------------------

    const finish = () => {
      // A folder that was typed while files are wanted is entered instead of chosen.
      if (match && !isPickable(match)) return activate(match);
      if (match) return answer({ kind: 'choose', names: [match.name] });
      const names = [...chosen].filter(isPickable).map(({ name }) => name);
      // With fewer than two chosen names the field decides, as it may hold a path or an edited
      // name. With two or more it holds the quoted list, so the names themselves are sent.
      const isTyped = names.length < 2 && field.value !== '';
      // Nothing chosen and nothing typed means the shown folder itself, if folders are wanted.
      const folder = view.picks === 'folders' ? ['.'] : [];
      answer({ kind: 'choose', names: isTyped ? [field.value] : names.length > 0 ? names : folder });
    };
    const iconButton = (name: 'home' | 'up', label: string, path: string) =>
      element('button', { className: 'icon', ariaLabel: label, title: label, onclick: () => go(path) }, icon(name, 14));
    const filters = element(
      'select',
      { ariaLabel: 'Kind of file' },
      ...view.filters.map((label) => element('option', {}, label)),
    );
    filters.selectedIndex = view.filter;
    filters.addEventListener('change', () => answer({ kind: 'filter', filter: filters.selectedIndex }));
    field.addEventListener('keydown', (event) => {
      if (event.key === 'Enter') finish();
      else if (event.key === 'ArrowDown' || (event.key === 'ArrowUp' && match)) {
        const step = event.key === 'ArrowUp' ? -1 : 1;
        // From a typed match the arrows go to its neighbours; without one, ArrowDown enters the
        // list at the top. Focus moves to the row.
        const next = match ? Math.max(0, Math.min(anchor + step, rows.length - 1)) : 0;
        choose(next, { shiftKey: false, ctrlKey: false });
      } else return;
      event.preventDefault();
    });

    // A name to be given may be new, so typing it selects nothing in the list.
    if (view.picks !== 'name') field.addEventListener('input', findTyped);
    const problem = element('p', { className: 'problem', role: 'alert' }, view.problem);
    // It was about the name that stood there before.
    field.addEventListener('input', () => problem.replaceChildren());

    dialog.replaceChildren(
      element(
        'header',
        {},
        element('h1', {}, view.title),
        element(
          'div',
          { className: 'path' },
          iconButton('home', 'Home folder', '~'),
          iconButton('up', 'Folder above', '..'),
          element('span', { title: view.path }, element('bdi', {}, view.path)),
        ),
      ),
      list,
      problem,
      element(
        'footer',
        {},
        field,
        ...(view.filters.length > 1 ? [element('span', { className: 'select' }, filters, icon('down', 12))] : []),
        element('button', { onclick: () => layer?.close() }, 'Cancel'),
        element('button', { className: 'main', onclick: finish }, view.action),
      ),
    );
    // Leaves the extension out of the selection: "report.pdf" selects 6 characters. The dot needs
    // a character before it, so ".profile" is selected whole.
    if (view.picks === 'name') field.setSelectionRange(0, view.name.replace(/(?<=.)\.[^.]*$/, '').length);
    else field.select();
    begin(dialog, field, view.isUnexpected);
  }

  return {
    showFolder: (view) =>
      new Promise((resolve) => {
        answer = resolve;
        // An open layer is used again, so going from folder to folder only replaces its content.
        layer ??= open(view);
        draw(view, layer);
      }),
    async closeChooser() {
      // Kept in a constant because the handler in open clears the shared variable on closing.
      const closing = layer;
      closing?.close();
      await closing?.closed;
    },
  };
}
