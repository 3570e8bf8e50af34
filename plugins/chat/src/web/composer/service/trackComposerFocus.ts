import type { PluginSdk } from '@vorn/kernel';
import type { ComposerService } from './ComposerService';

/** The frame of a composer, or of what takes its place. */
const COMPOSER = '[data-slot="aui_composer-shell"]';
const SESSION_ATTRIBUTE = 'data-vorn-agent-session';

/** Tells the program whether a composer has the keyboard, and of which work session it is. */
export function trackComposerFocus(sdk: PluginSdk, composers: ComposerService): () => void {
  const update = (focused: EventTarget | null) => {
    const composer = focused instanceof Element ? focused.closest(COMPOSER) : null;
    const session = composer?.closest(`[${SESSION_ATTRIBUTE}]`)?.getAttribute(SESSION_ATTRIBUTE) ?? null;
    sdk.context.set('composerFocused', composer !== null);
    composers.setFocused(session);
  };
  const onFocusIn = ({ target }: FocusEvent) => update(target);
  const onFocusOut = ({ relatedTarget }: FocusEvent) => update(relatedTarget);
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  update(document.activeElement);
  return () => {
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
  };
}
