/*
 * Draws the shell's menus in the page and answers which item was chosen. One modal layer holds a
 * root menu and its chain of open submenus; `open` lists that chain, and an item's level is the
 * index of its menu in it, so pointer, clicks and keys cut or extend the chain by level. Choosing
 * an enabled item closes the layer with its id; turning away closes it with nothing, which becomes
 * null. A new call first closes the layer of the one before.
 */
import type { MenuAnchor, MenuView } from '../surfaces/views';
import type { Kit, OpenLayer } from './createKit';

export interface Menus {
  /** Answers the id of the chosen item, or null. */
  showMenu(items: readonly MenuView[], anchor: MenuAnchor): Promise<number | null>;
}

export function createMenus({ element, icon, openLayer }: Kit): Menus {
  const MARGIN = 8;
  const SUBMENU_DELAY = 120;
  let current: OpenLayer<number> | undefined;

  /** The second click of a double one was meant for the entry, and not for what lies below. */
  function skipSecondClick() {
    // The click that chose the item has already passed the window's capture phase, so these
    // listeners first see what comes after it. The second press of a double click has a `detail`
    // of 2 and is swallowed along with its click and dblclick; the next event with a `detail`
    // below 2 takes all three listeners away.
    const first = new AbortController();
    const onClick = (event: MouseEvent) => {
      if (event.detail < 2) return first.abort();
      event.preventDefault();
      event.stopPropagation();
    };
    for (const type of ['mousedown', 'click', 'dblclick'] as const) {
      addEventListener(type, onClick, { capture: true, signal: first.signal });
    }
  }

  async function showMenu(views: readonly MenuView[], anchor: MenuAnchor) {
    current?.close();
    const isAtButton = typeof anchor === 'string';
    // A page of the web can have any colour.
    const isOverGuest = document.querySelector('[data-guest]') !== null;
    const button = isAtButton ? document.querySelector('[data-application-menu]') : null;
    const start = button?.getBoundingClientRect();
    // Without a button in the page this gives x 8 and y 4, and `place` then moves the top down to
    // the margin of 8.
    const position = isAtButton ? { x: start?.left ?? MARGIN, y: (start?.bottom ?? 0) + 4 } : anchor;

    const layer = openLayer<number>({ className: 'menus', ariaLabel: 'Menu' });
    current = layer;
    /** The open menus, each inside the one before it. */
    const open: { menu: HTMLElement; parent?: HTMLElement }[] = [];
    let submenuTimer: ReturnType<typeof setTimeout> | undefined;

    const itemsOf = (menu: HTMLElement) => Array.from(menu.querySelectorAll<HTMLElement>('.menu-item'));
    // Closes the menu at `level` too: an item passes its own level + 1 to keep the menu it stands
    // in.
    const closeAfter = (level: number) => {
      for (const { menu, parent } of open.splice(level)) {
        menu.remove();
        parent?.setAttribute('aria-expanded', 'false');
      }
    };

    function place(menu: HTMLElement, left: number, top: number, otherLeft: number) {
      // Its box is smaller than it will be: the menu grows as it appears.
      const { offsetWidth: width, offsetHeight: height } = menu;
      const fits = left + width <= innerWidth - MARGIN;
      // At a window width of 1000, a submenu 220 wide whose parent spans 600 to 800 would start at
      // 804 and end at 1024, past 992; it opens to the left instead, at 596 - 220 = 376. If the
      // window is narrower than the menu, the outer maximum keeps the left edge visible.
      menu.style.left = `${Math.max(MARGIN, Math.min(fits ? left : otherLeft - width, innerWidth - MARGIN - width))}px`;
      menu.style.top = `${Math.max(MARGIN, Math.min(top, innerHeight - MARGIN - height))}px`;
    }

    function openMenu(items: readonly MenuView[], parent?: HTMLElement) {
      // The items are drawn before the push, so `open.length` is still the index this menu is
      // about to get.
      const menu = element(
        'div',
        { className: isOverGuest ? 'menu opaque' : 'menu', role: 'menu' },
        ...items.map((view) => drawItem(view, open.length)),
      );
      layer.dialog.append(menu);
      open.push({ menu, parent });
      if (!parent) return place(menu, position.x, position.y, position.x);
      parent.setAttribute('aria-expanded', 'true');
      const box = parent.getBoundingClientRect();
      place(menu, box.right + 4, box.top - 4, box.left - 4);
    }

    function drawItem(view: MenuView, level: number): HTMLElement {
      if (view.kind === 'separator') return element('div', { className: 'separator', role: 'separator' });
      const label = element('span', {}, view.label);
      const item = element('div', { className: 'menu-item', role: 'menuitem', tabIndex: -1 }, label);
      const openSubmenu = () => {
        if (view.kind !== 'submenu' || item.ariaExpanded === 'true') return;
        closeAfter(level + 1);
        openMenu(view.items, item);
      };
      if (view.kind === 'submenu') {
        item.ariaHasPopup = 'menu';
        item.ariaExpanded = 'false';
        item.append(icon('right', 12));
      } else {
        if (view.accelerator) item.append(element('span', {}, view.accelerator));
        item.ariaDisabled = String(!view.enabled);
      }
      // Focus follows the pointer, and the timer starts once per item entered. Reaching the
      // submenu within 120 ms cancels the pending close from an item crossed on the way.
      item.addEventListener('pointermove', () => {
        if (item.matches(':focus')) return;
        item.focus({ preventScroll: true });
        clearTimeout(submenuTimer);
        submenuTimer = setTimeout(
          () => (view.kind === 'submenu' ? openSubmenu() : closeAfter(level + 1)),
          SUBMENU_DELAY,
        );
      });
      item.addEventListener('click', () => {
        if (view.kind === 'submenu') openSubmenu();
        else if (view.enabled) {
          skipSecondClick();
          layer.close(view.id);
        }
      });
      return item;
    }

    function onKey(event: KeyboardEvent) {
      const focused = open.findIndex(({ menu }) => menu.querySelector(':focus'));
      const level = focused < 0 ? open.length - 1 : focused;
      const menu = open[level]?.menu;
      if (!menu) return;
      const items = itemsOf(menu);
      const index = items.findIndex((item) => item.matches(':focus'));
      // With 5 items, going down from index 4 gives 5 % 5 = 0, and going up from 0 gives -1, which
      // `at` reads as the last. With nothing focused the index is -1, so down begins at the first
      // item and up at the last.
      const focusItem = (wanted: number) => items.at(wanted % items.length)?.focus();
      const item = items[index];
      const opensSubmenu = item?.ariaHasPopup === 'menu';
      clearTimeout(submenuTimer);
      event.preventDefault();
      switch (event.key) {
        case 'ArrowDown':
          return focusItem(index + 1);
        case 'ArrowUp':
          return focusItem(Math.max(index, 0) - 1);
        case 'Home':
          return focusItem(0);
        case 'End':
          return focusItem(-1);
        case 'ArrowRight':
        case 'Enter':
        case ' ':
          if (opensSubmenu) {
            item.click();
            const submenu = open.at(-1)?.menu;
            if (submenu) itemsOf(submenu)[0]?.focus();
          } else if (event.key !== 'ArrowRight') item?.click();
          return;
        case 'ArrowLeft':
        case 'Escape': {
          const { parent } = open[level] ?? {};
          if (parent) {
            closeAfter(level);
            parent.focus();
          } else if (event.key === 'Escape') layer.close();
          return;
        }
        case 'Tab':
        case 'F10':
          return layer.close();
      }
      if (event.key.length !== 1 || event.ctrlKey || event.altKey || event.metaKey) return;
      // The search starts after the focused item and ends with it, so pressing a letter again goes
      // round its matches.
      const rest = [...items.slice(index + 1), ...items.slice(0, index + 1)];
      rest.find((other) => other.textContent.toLowerCase().startsWith(event.key.toLowerCase()))?.focus();
    }

    // The selection in the page stays: Copy is about to copy it.
    layer.dialog.addEventListener('mousedown', (event) => event.preventDefault());
    layer.dialog.addEventListener('pointerdown', (event) => {
      if (event.target === layer.dialog) layer.close();
    });
    layer.dialog.addEventListener('keydown', onKey);
    const turnAway = () => layer.close();
    addEventListener('resize', turnAway);
    addEventListener('blur', turnAway);

    button?.setAttribute('aria-expanded', 'true');
    openMenu(views);
    const isByKey = isAtButton ? anchor === 'button-by-key' : anchor.byKey;
    if (isByKey) layer.dialog.querySelector<HTMLElement>('.menu-item:not([aria-disabled="true"])')?.focus();
    const chosen = await layer.closed;
    clearTimeout(submenuTimer);
    removeEventListener('resize', turnAway);
    removeEventListener('blur', turnAway);
    button?.setAttribute('aria-expanded', 'false');
    // A newer call may already have put its own layer here, since the close event of the old one
    // arrives later.
    if (current === layer) current = undefined;
    return chosen ?? null;
  }

  return { showMenu };
}
