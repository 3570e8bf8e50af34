import { pressedKey } from '@vorn/kernel/keys';
import type { NotebookEditor } from './NotebookEditor';

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'keyCode' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>;
type Command = (editor: NotebookEditor) => void;

/** How soon the second D must follow the first one. */
const TWICE_MS = 1000;

const COMMANDS: Readonly<Record<string, Command>> = {
  Enter: (editor) => editor.select({ ...editor.getSelection(), isEditing: true }),
  ArrowUp: (editor) => void editor.move(-1),
  ArrowDown: (editor) => void editor.move(1),
  k: (editor) => void editor.move(-1),
  j: (editor) => void editor.move(1),
  a: (editor) => editor.insert(0),
  b: (editor) => editor.insert(1),
  m: (editor) => editor.changeType('markdown'),
  y: (editor) => editor.changeType('code'),
  z: (editor) => editor.restore(),
};

/** The keys that run the chosen cell, also while its text has the keyboard. */
export function runCommand({ key, shiftKey, ctrlKey, metaKey, altKey }: Key): Command | undefined {
  if (key !== 'Enter') return undefined;
  if (shiftKey) return (editor) => editor.runSelected('advance');
  if (ctrlKey || metaKey) return (editor) => editor.runSelected('stay');
  if (altKey) return (editor) => editor.runSelected('insert');
  return undefined;
}

/** What keys mean while no text has the keyboard. */
export function createCommandKeys(now = () => performance.now()): (event: Key) => Command | undefined {
  let firstD = -Infinity;
  return (event) => {
    const run = runCommand(event);
    if (run) return run;
    const key = /^Key(.)/.exec(pressedKey(event))?.[1]?.toLowerCase() ?? event.key;
    if (event.ctrlKey || event.metaKey || event.altKey) {
      return key === 'z' && !event.altKey && !event.shiftKey ? COMMANDS.z : undefined;
    }
    if (key !== 'd') {
      firstD = -Infinity;
      return COMMANDS[key];
    }
    const isSecond = now() - firstD < TWICE_MS;
    firstD = isSecond ? -Infinity : now();
    return isSecond ? (editor) => editor.delete() : () => {};
  };
}
