import {
  acceptCompletion,
  closeCompletion,
  type CompletionContext,
  completionKeymap,
  type CompletionResult,
  selectedCompletion,
  startCompletion,
} from '@codemirror/autocomplete';
import type { Text } from '@codemirror/state';
import type { EditorView, KeyBinding } from '@codemirror/view';
import type { NotebookClient } from '@vorn/notebook-client/protocol';

/** Where people write for people. Enter is a new line there, and takes no offer. */
const WORDS = ['Comment', 'String', 'FormatString'];

/** The text in which a person last asked for offers. What they write after that is asked about as all typing is. */
const askedIn = new WeakMap<EditorView, Text>();

function askHere(view: EditorView): boolean {
  askedIn.set(view, view.state.doc);
  return startCompletion(view);
}

/** What Python offers at the cursor. It knows the variables, which no editor does. */
export const completeFromPython =
  (client: NotebookClient) =>
  async (context: CompletionContext): Promise<CompletionResult | null> => {
    const { state, pos, view } = context;
    // The editor asks again while somebody writes on, and goes on to say that they wanted it.
    const isWanted = context.explicit && view !== undefined && askedIn.get(view) === state.doc;
    const isBusy = Object.values(client.state.runs).some(({ status }) => status === 'running');
    if (client.state.lifecycle !== 'Running' || isBusy) return null;
    if (!isWanted && (!context.matchBefore(/[\w.]$/) || context.tokenBefore(WORDS))) return null;
    const answer = await client.request('complete', { code: state.doc.toString(), cursor: pos }).catch(() => undefined);
    // Meanwhile the person may have run the cell.
    if (!answer || !view?.hasFocus) return null;
    const { start, end } = answer;
    const typed = state.sliceDoc(start, end);
    // For a bare word IPython also offers its commands. Enter would make "import pandas as %pdb" of "… as pd".
    const matches = answer.matches.filter((match) => isWanted || typed.startsWith('%') || !match.startsWith('%'));
    if (matches.every((match) => match === typed)) return null;
    return { from: start, to: end, options: matches.map((label) => ({ label })) };
  };

/** Tab completes a word, and indents everywhere else. */
export function startCompletionAfterWord(view: EditorView): boolean {
  const { empty, head } = view.state.selection.main;
  return empty && /[\w.]/.test(view.state.sliceDoc(head - 1, head)) && askHere(view);
}

/** Enter takes what is offered. After a word that is whole already it begins a new line. */
function acceptUnlessWhole(view: EditorView): boolean {
  const { label = '' } = selectedCompletion(view.state) ?? {};
  const { head } = view.state.selection.main;
  const isWhole = label !== '' && view.state.sliceDoc(head - label.length, head) === label;
  if (!isWhole) return acceptCompletion(view);
  closeCompletion(view);
  return false;
}

/** What keys do while something is offered. Escape is the cell's. */
export const offerKeys: KeyBinding[] = [
  { key: 'Tab', run: acceptCompletion },
  ...completionKeymap.flatMap((binding) => {
    if (binding.key === 'Escape') return [];
    if (binding.run === startCompletion) return { ...binding, run: askHere };
    return binding.key === 'Enter' ? { ...binding, run: acceptUnlessWhole } : binding;
  }),
];
