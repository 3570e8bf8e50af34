/*
 * Drives the notifier with hand-made events and fake timers, and reads back what it would have
 * played or shown. The set-up replaces the store, the focus checks and the permission reveal with
 * small variables that a case can change while it runs. Sounds and notifications land in one list,
 * so their order is checked too.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { byId, chat } from '../../testing/sessionFixtures';
import { createAttentionNotifier } from './createAttentionNotifier';
import type { CueMode } from './notificationSettings';

// The notifier waits with setTimeout, so the fake clock must be in place before it is created.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp({ mode = 'smart' as CueMode, focused = false, viewing = false } = {}) {
  // Keeps one handler per event name; a second subscription to the same event would replace the
  // first.
  const handlers = new Map<string, (payload: never) => void>();
  let chats = byId([chat('root'), chat('child', {}, { parentId: 'root' })]);
  const heard: string[] = [];
  const shown = new Set<string>();
  const revealListeners = new Set<() => void>();
  const end = createAttentionNotifier(
    {
      on: ((name: string, handler: (payload: never) => void) => {
        handlers.set(name, handler);
        return () => handlers.delete(name);
      }) as never,
    },
    {
      // Read through a function, because setStatus puts a new record in its place.
      chats: () => chats,
      getMode: () => mode,
      isAppFocused: () => focused,
      // Only the root is ever viewed, so a subagent's request stays quiet only if it was led to
      // the root first.
      isViewingChat: (id) => viewing && id === 'root',
      playSound: (cue) => void heard.push(`sound ${cue}`),
      showNotification: (kind) => void heard.push(`notification ${kind}`),
      permissions: {
        shown,
        subscribe(listener) {
          revealListeners.add(listener);
          return () => revealListeners.delete(listener);
        },
      },
    },
  );
  return {
    heard,
    end,
    emit: (name: string, payload: object) => handlers.get(name)?.(payload as never),
    // The new record holds the root alone, so a case that needs the child must not call this
    // before.
    setStatus: (status: 'busy' | 'idle') => void (chats = byId([chat('root', { status })])),
    reveal(id: string) {
      // The id goes in before the listeners run, since the notifier looks it up in the set when
      // called.
      shown.add(id);
      for (const listener of revealListeners) listener();
    },
  };
}

describe('a window makes itself heard', () => {
  it.each([
    { where: 'behind other programs', setting: {}, heard: ['sound needsYou', 'notification question'] },
    { where: 'in front, at another session', setting: { focused: true }, heard: ['sound needsYou'] },
    { where: 'in front, at this session', setting: { focused: true, viewing: true }, heard: [] },
    {
      where: 'at this session, when it always should',
      setting: { focused: true, viewing: true, mode: 'always' as const },
      heard: ['sound needsYou'],
    },
    { where: 'anywhere, when it never should', setting: { mode: 'off' as const }, heard: [] },
  ])('$where: $heard', ({ setting, heard }) => {
    const notifier = setUp(setting);
    // The question of a subagent belongs to the chat that the person reads.
    notifier.emit('question-requested', { chatId: 'child' });
    // The sound depends on the session being viewed, the notification on the focus of the program,
    // hence one without the other in the second row.
    expect(notifier.heard).toEqual(heard);
  });

  it('when the work is over, and not between two prompts', async () => {
    const notifier = setUp();
    notifier.emit('work-completed', { chatId: 'root' });
    notifier.setStatus('busy');
    // The timer does run out here, but finds the chat busy again and stays quiet.
    await vi.advanceTimersByTimeAsync(2000);
    expect(notifier.heard).toEqual([]);
    notifier.setStatus('idle');
    notifier.emit('work-completed', { chatId: 'root' });
    // The next prompts are answered at once.
    for (const restMs of [60, 60, 2000]) {
      // The status stays idle throughout, so only cancelled timers keep this quiet. Ends come 500
      // and then 560 ms apart, short of the 1000 ms of rest; the last wait of 2000 lets one timer
      // run out.
      notifier.emit('turn-started', { chatId: 'root' });
      await vi.advanceTimersByTimeAsync(500);
      notifier.emit('work-completed', { chatId: 'root' });
      await vi.advanceTimersByTimeAsync(restMs);
    }
    expect(notifier.heard).toEqual(['sound done', 'notification done']);
  });

  it('for a request that nobody answers in the place of the person', () => {
    const notifier = setUp();
    // Resolved before it is revealed, the request is forgotten, so revealing it later makes no
    // sound.
    notifier.emit('permission-requested', { chatId: 'root', permissionId: 'answered' });
    notifier.emit('permission-resolved', { permissionId: 'answered' });
    notifier.reveal('answered');
    notifier.emit('permission-requested', { chatId: 'root', permissionId: 'waits' });
    expect(notifier.heard).toEqual([]);
    notifier.reveal('waits');
    expect(notifier.heard).toEqual(['sound needsYou', 'notification permission']);
  });
});
