import type { DevToolsSession } from './DevToolsPipe';

const CTRL = 2;
const SHIFT = 8;

/** An editor with a history of its own hears only these keys. */
const KEYS: Record<string, object> = {
  Undo: { key: 'z', code: 'KeyZ', windowsVirtualKeyCode: 90, modifiers: CTRL },
  Redo: { key: 'Z', code: 'KeyZ', windowsVirtualKeyCode: 90, modifiers: CTRL + SHIFT },
};

/** Runs an editing command where the page has the keyboard. A key carries it; most commands need none with a meaning. */
export async function runEditCommand(session: DevToolsSession, command: string): Promise<void> {
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command], ...KEYS[command] });
  await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...KEYS[command] });
}
