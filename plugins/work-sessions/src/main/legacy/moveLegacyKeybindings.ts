/*
 * Moves a person's shortcuts from old command ids to the new ones, guarded by a flag in the
 * adoption store. The table pairs each old id with its new one; the function keeps the pairs that
 * have an override, sets and resets them in one update, and then notes that it is done.
 */
import { kernelKeybindingsObject, messageOf, type PluginSdk } from '@vorn/kernel';
import { openStore } from '../storage/stores';

/**
 * Makes eight pairs, numbered from 1: 'vorn.workbench/session-1' goes with 'work-session-1', and
 * so on up to 8.
 */
const numbered = (from: string, to: string) =>
  Array.from({ length: 8 }, (_, index): [string, string] => [`${from}-${index + 1}`, `${to}-${index + 1}`]);
const named = (from: string, names: Record<string, string>) =>
  Object.entries(names).map(([old, now]): [string, string] => [`${from}/${old}`, now]);

/** Commands that had other ids, in the order in which their chords are taken over. */
const legacyCommandMoves: [from: string, to: string][] = [
  ...named('vorn.workbench', {
    'new-session': 'new-work-session',
    'new-empty-session': 'new-empty-work-session',
    search: 'search-work-sessions',
    'next-session': 'next-work-session',
    'previous-session': 'previous-work-session',
    'next-attention-session': 'next-attention-work-session',
    'toggle-pin-session': 'toggle-pin-work-session',
  }),
  ...numbered('vorn.workbench/session', 'work-session'),
  ...named('vorn.workbench', {
    'session-last': 'work-session-last',
    'open-session': 'open-work-session',
    'show-sessions-view': 'show-work-sessions-view',
    'new-pane': 'new-pane',
    'close-pane': 'close-pane',
    'new-group-right': 'new-group-right',
    'new-group-below': 'new-group-below',
    'next-pane': 'next-pane',
    'previous-pane': 'previous-pane',
    'toggle-carousel': 'toggle-carousel',
  }),
  ...numbered('vorn.workbench/pane', 'pane'),
  ...named('vorn.workbench', { 'pane-last': 'pane-last' }),
  ...named('vorn.workspaces', {
    add: 'add-workspace',
    manage: 'manage-workspaces',
    edit: 'edit-workspace',
    delete: 'delete-workspace',
  }),
].map(([from, to]) => [from, `vorn.work-sessions/${to}`]);

/** Gives the person's own key bindings to the commands that took the old ones' places. Once. */
export async function moveLegacyKeybindings(sdk: PluginSdk): Promise<void> {
  const store = openStore(sdk, 'adoption');
  const keybindings = sdk.domainObjects.get(kernelKeybindingsObject);
  // Without the keybindings object the flag stays unset, so a later start gets another chance.
  if (store.get('keybindingsMoved') || !keybindings) return;
  try {
    const { overrides } = keybindings.getState();
    const moves = legacyCommandMoves.filter(([from]) => Object.hasOwn(overrides, from));
    // A binding that the new command already has wins. The old id is still reset, because the
    // reset below goes by moves and not by wanted.
    const wanted = moves.filter(([, to]) => !Object.hasOwn(overrides, to));
    if (moves.length > 0) {
      await keybindings.methods.update({
        set: Object.fromEntries(wanted.map(([from, to]) => [to, overrides[from] ?? null])),
        reset: moves.map(([from]) => from),
      });
    }
    // Comes after the awaited update, so a rejected one leaves the flag unset. It is also set when
    // there was nothing to move.
    store.set({ keybindingsMoved: true });
  } catch (error) {
    sdk.logger.warn(`Could not move keyboard shortcuts; will try again next launch: ${messageOf(error)}`);
  }
}
