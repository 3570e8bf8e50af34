import type { ChatDraft, DraftsState, DraftText } from '../../contracts';

/** The draft record with the change in it, or undefined when it holds no words any more. */
function updateDraftPanes(draft: ChatDraft | undefined, { paneId, text }: Omit<DraftText, 'workSessionId'>) {
  const ownText = paneId === undefined ? text : (draft?.text ?? '');
  const panes = { ...draft?.panes };
  if (paneId !== undefined && text !== '') panes[paneId] = text;
  else if (paneId !== undefined) delete panes[paneId];
  const hasPanes = Object.keys(panes).length > 0;
  if (ownText === '' && !hasPanes) return undefined;
  return { text: ownText, ...(hasPanes && { panes }) };
}

/** A work session keeps a text of its own and one for each pane; without a session it is the New Session page's. */
export function changeDrafts(state: DraftsState, { workSessionId, paneId, text }: DraftText): DraftsState {
  if (workSessionId === undefined) {
    const { newSession: _replaced, ...rest } = state;
    return text === '' ? rest : { ...rest, newSession: text };
  }
  const { [workSessionId]: draft, ...others } = state.drafts;
  const changed = updateDraftPanes(draft, { paneId, text });
  return { ...state, drafts: changed ? { ...others, [workSessionId]: changed } : others };
}

/** Choices whose chat went before the agent server heard of them would otherwise stay for ever. */
const MOST_AGENTS = 200;

export function changeAgent(state: DraftsState, place: string, agent: string | undefined): DraftsState {
  if (state.agents?.[place] === agent) return state;
  const { [place]: _replaced, ...others } = state.agents ?? {};
  const agents = Object.entries(others);
  if (agent !== undefined) agents.push([place, agent]);
  return { ...state, agents: Object.fromEntries(agents.slice(-MOST_AGENTS)) };
}

/** Gives a session the words that were typed in those whose place it took. */
export function draftsOfReplaced(state: DraftsState, replacements: ReadonlyMap<string, string>): DraftsState {
  let drafts = state.drafts;
  for (const [gone, replacement] of replacements) {
    const { [gone]: draft, ...others } = drafts;
    if (!draft) continue;
    const own = others[replacement];
    const text = [own?.text, draft.text].filter(Boolean).join('\n');
    drafts = { ...others, [replacement]: { text, panes: { ...draft.panes, ...own?.panes } } };
  }
  return drafts === state.drafts ? state : { ...state, drafts };
}
