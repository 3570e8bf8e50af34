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

function textOf(state: DraftsState, { workSessionId, paneId }: Omit<DraftText, 'text'>): string | undefined {
  if (workSessionId === undefined) return state.newSession;
  const draft = state.drafts[workSessionId];
  return paneId === undefined ? draft?.text : draft?.panes?.[paneId];
}

/** A work session keeps a text of its own and one for each pane; without a session it is the New Session page's. */
export function changeDrafts(state: DraftsState, { text, ...address }: DraftText): DraftsState {
  const { workSessionId, paneId } = address;
  if ((textOf(state, address) ?? '') === text) return state;
  if (workSessionId === undefined) {
    const { newSession: _replaced, ...rest } = state;
    return text === '' ? rest : { ...rest, newSession: text };
  }
  const { [workSessionId]: draft, ...others } = state.drafts;
  const changed = updateDraftPanes(draft, { paneId, text });
  return { ...state, drafts: changed ? { ...others, [workSessionId]: changed } : others };
}

/** What belongs to a chat that went before it was done with would otherwise stay for ever. */
const MOST_ENTRIES = 200;

type Entries = Required<Pick<DraftsState, 'agents' | 'unfinished' | 'sent'>>;

/** Puts an agent, an unfinished text or a sent prompt at a place, or nothing any more. */
export function changeEntry<Kind extends keyof Entries>(
  state: DraftsState,
  kind: Kind,
  place: string,
  value: Entries[Kind][string] | undefined,
): DraftsState {
  if (state[kind]?.[place] === value) return state;
  const { [place]: _replaced, ...others } = state[kind] ?? {};
  const entries = Object.entries(others);
  if (value !== undefined) entries.push([place, value]);
  return { ...state, [kind]: Object.fromEntries(entries.slice(-MOST_ENTRIES)) };
}

/** Adds words to those of a draft, or puts them above. */
export function addToDraft(state: DraftsState, { text, ...address }: DraftText, isAbove = false): DraftsState {
  const lines = [textOf(state, address), text].filter(Boolean);
  return changeDrafts(state, { ...address, text: (isAbove ? lines.toReversed() : lines).join('\n') });
}

/** Takes back what was added to a draft, unless it has gone on since. */
export function takeFromDraft(state: DraftsState, { text, ...address }: DraftText): DraftsState {
  const whole = textOf(state, address);
  if (text === '' || !whole?.endsWith(text)) return state;
  return changeDrafts(state, { ...address, text: whole.slice(0, -text.length).replace(/\n$/, '') });
}

/** A pane was closed: what was sent from it, and comes back, waits with its draft. */
export function moveSent(state: DraftsState, workSessionId: string, from: string, to: string): DraftsState {
  const isOfPane = (one: DraftText) => one.workSessionId === workSessionId && one.paneId === from;
  return Object.entries(state.sent ?? {}).reduce(
    (moved, [id, one]) => (isOfPane(one) ? changeEntry(moved, 'sent', id, { ...one, paneId: to }) : moved),
    state,
  );
}

/** The questions of the agent ended with the program. What was written as an answer is the person's all the same. */
export function leaveAnswers(state: DraftsState): DraftsState {
  return Object.entries(state.unfinished ?? {}).reduce(
    (left, [place, { leftTo }]) =>
      leftTo ? addToDraft(changeEntry(left, 'unfinished', place, undefined), leftTo) : left,
    state,
  );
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
