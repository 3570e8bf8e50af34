import { type CompletionContext, type CompletionResult, startCompletion } from '@codemirror/autocomplete';
import type { EditorView } from '@codemirror/view';
import type { NotebookClient } from '@vorn/stand-in-runtimed/protocol';

/** Where people write for people. Enter is a new line there, and takes no offer. */
const WORDS = ['Comment', 'String', 'FormatString'];

/** What Python offers at the cursor. It knows the variables, which no editor does. */
export const completeFromPython =
  (client: NotebookClient) =>
  async (context: CompletionContext): Promise<CompletionResult | null> => {
    const { state, pos, explicit } = context;
    const isBusy = Object.values(client.state.runs).some(({ status }) => status === 'running');
    if (client.state.lifecycle !== 'Running' || isBusy) return null;
    if (!explicit && (!context.matchBefore(/[\w.]$/) || context.tokenBefore(WORDS))) return null;
    const answer = await client.request('complete', { code: state.doc.toString(), cursor: pos }).catch(() => undefined);
    if (!answer || answer.matches.length === 0) return null;
    const { start, end, matches } = answer;
    return { from: start, to: end, options: matches.map((label) => ({ label })), validFor: /^\w*$/ };
  };

/** Tab completes a word, and indents everywhere else. */
export function startCompletionAfterWord(view: EditorView): boolean {
  const { empty, head } = view.state.selection.main;
  return empty && /[\w.]/.test(view.state.sliceDoc(head - 1, head)) && startCompletion(view);
}
