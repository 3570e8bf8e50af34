import { isFindShortcut } from '@vorn/ui';
import { type RefObject, useEffect } from 'react';

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable=false])';

/** The desktop shell has always prevented Ctrl+F, because Chromium would act on it; only "/" can say that it was used. */
function isSearchShortcut(event: KeyboardEvent): boolean {
  if (isFindShortcut(event)) return true;
  const { key, target, altKey, ctrlKey, metaKey, defaultPrevented } = event;
  if (key !== '/' || altKey || ctrlKey || metaKey || defaultPrevented) return false;
  return !(target instanceof Element && target.closest(EDITABLE));
}

/** Ctrl+F and "/" lead to the search field, unless something lies over the settings. */
export function useSettingsSearchShortcut(frame: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isSearchShortcut(event) || !frame.current || frame.current.hasAttribute('data-modal-behind')) return;
      const { activeElement } = document;
      if (activeElement && activeElement !== document.body && !frame.current.contains(activeElement)) return;
      event.preventDefault();
      const field = frame.current.querySelector<HTMLInputElement>('[data-settings-search]');
      field?.focus();
      field?.select();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [frame]);
}
