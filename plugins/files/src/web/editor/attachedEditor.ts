import { Editor, type EditorFactory } from '@pierre/diffs/edit';
import type { CodeViewHandle } from '@pierre/diffs/react';
import type { RefObject } from 'react';

/** The only text in a view of a file. */
export const ITEM = 'file';

export type ViewRef = RefObject<CodeViewHandle<undefined, undefined> | null>;
type TextEditor = NonNullable<ReturnType<typeof editorOf>>;

export const editorOf = (view: ViewRef) => view.current?.getEditor(ITEM);

/** Whether a key is for the text. The search has fields of its own. */
export const isForText = ({ target }: Event): boolean => (target as Element).matches('diffs-container');

/** Those that can take the keyboard. Before, an editor that comes back has neither its caret nor a place for it. */
const attached = new WeakSet<object>();

/**
 * With what a line becomes a comment where the editor knows no better than `//`, by the editor's names of languages. It
 * takes Perl for Prolog.
 */
const LINE_COMMENTS = {
  '#': `apache awk cmake codeowners crystal desktop elixir fish gdscript gherkin graphql nginx nim nix po pot prolog
    properties puppet raku ssh-config systemd tcl toml`,
  '--': 'ada elm haskell luau plsql vhdl',
  '!': 'fortran-fixed-form fortran-free-form',
  '"': 'vimscript',
  '%': 'erlang',
  ';': 'asm emacs-lisp lisp racket scheme',
};
const languageCommentConfig = Object.fromEntries(
  Object.entries(LINE_COMMENTS).flatMap(([lineComment, names]) =>
    names.split(/\s+/).map((name) => [name, { lineComment }]),
  ),
);

export const createEditor: EditorFactory<undefined, undefined> = (type, options, key) => {
  const onAttach = (editor: object) => void attached.add(editor);
  return new Editor(type, { ...options, languageCommentConfig, ownsVerticalViewport: true, onAttach }, key);
};

export function attachedEditor(view: ViewRef): TextEditor | undefined {
  const editor = editorOf(view);
  return editor && attached.has(editor) ? editor : undefined;
}

/** The editor attaches some frames after the view is there, on a busy machine many. Whoever asks waits as long as it lives. */
export function whenAttached(view: ViewRef, onEditor: (editor: TextEditor) => void): () => void {
  const look = () => {
    const editor = attachedEditor(view);
    if (editor) onEditor(editor);
    else frame = requestAnimationFrame(look);
  };
  let frame = requestAnimationFrame(look);
  return () => cancelAnimationFrame(frame);
}
