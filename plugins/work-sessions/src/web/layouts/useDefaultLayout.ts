/*
 * Looks up the preset marked as default and applies its template to the session whose id is passed
 * in. Presets and panes are read when the returned function is called, not at render. It ends
 * without a word when the context key is off, an object is not there or no preset has the default
 * id.
 */
import { useContextKey, useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { LAYOUT_PRESETS_CONTEXT_KEY, layoutPresetsObject, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { usePaneKinds } from '../panes/paneKinds';
import { sessionPanesOf } from '../panes/sessionPanes';
import { applyLayoutTemplate } from './templates';

/** Answers how to give a session that begins empty the panes of the default layout. */
export function useDefaultLayout(): (workSessionId: string) => Promise<void> {
  const isOn = useContextKey(LAYOUT_PRESETS_CONTEXT_KEY) === true;
  const sdk = useSdk();
  const presets = useDomainObject(layoutPresetsObject);
  const panes = useDomainObject(panesObject);
  const catalog = usePaneKinds();
  return async (workSessionId) => {
    if (!isOn || !presets || !panes) return;
    const { presets: saved, defaultPresetId } = presets.getState();
    const template = saved.find(({ id }) => id === defaultPresetId)?.template;
    // One pane is enough to leave the session alone, so calling this again after the layout was
    // applied adds nothing.
    if (!template || sessionPanesOf(panes.getState(), workSessionId).panes.length > 0) return;
    await applyLayoutTemplate({ panes, workSessionId, template, catalog }).catch(
      tellFailure(sdk, 'Could not apply the default layout', 'The session started empty.'),
    );
  };
}
