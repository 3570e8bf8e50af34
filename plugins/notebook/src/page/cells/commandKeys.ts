import { pressedKey } from '@vorn/kernel/keys';
import type { NotebookEditor } from './NotebookEditor';

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'keyCode' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey' | 'repeat'>;
type Command = (editor: NotebookEditor) => void;

/** How soon the second D must follow the first one. */
const TWICE_MS = 1000;

/** Whoever holds one of these walks on. Any other key means once what it means, however long it is held. */
const STEP = /^(Arrow(Up|Down)|[jk])$/;

const nothing: Command = () => {};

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
  /** Only when it is pressed twice. */
  d: (editor) => editor.delete(),
  z: (editor) => editor.restore(),
};

/** The keys that run the chosen cell, also while its text has the keyboard. One that is held runs it once. */
export function runCommand({ key, shiftKey, ctrlKey, metaKey, altKey, repeat }: Key): Command | undefined {
  const next = shiftKey ? 'advance' : ctrlKey || metaKey ? 'stay' : altKey ? 'insert' : undefined;
  if (key !== 'Enter' || !next) return undefined;
  return repeat ? nothing : (editor) => editor.runSelected(next);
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
    const command = COMMANDS[key];
    if (event.repeat && !STEP.test(key)) return command && nothing;
    if (key !== 'd') {
      firstD = -Infinity;
      return command;
    }
    const isSecond = now() - firstD < TWICE_MS;
    firstD = isSecond ? -Infinity : now();
    return isSecond ? command : nothing;
  };
}
