/*
 * Edits a message through the thread adapter while the revert is held open, once ending well and
 * once badly, and records the order in which the words are kept, sent and dropped. The hook runs
 * inside a rendered chat window, because it reads the kit's context.
 */
import type { ExternalStoreAdapter } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../../testing/openChatWindow';
import { idleSessionController, useSessionThreadRuntime } from './useSessionThreadRuntime';

it.each(['done', 'failed'])(
  'the new words of a prompt are kept until the chat is taken back to it: %s',
  async (end) => {
    const events: string[] = [];
    let settle = () => {};
    // The promise stays open until settle runs. Before revert is called settle does nothing, so
    // the edit must have reached revert by the time the test settles it.
    const revert = () =>
      new Promise<void>((resolve, reject) => (settle = end === 'done' ? resolve : () => reject(new Error('Gone'))));
    const options = {
      sent: [],
      take: () => void events.push('sent'),
      keepSent() {
        events.push('kept');
        const drop = () => void events.push('dropped');
        return { drop, showIn() {}, returned: new Promise<void>(() => {}), giveBack() {}, handOver: async () => {} };
      },
      onError: () => {},
    };
    const controller = { ...idleSessionController, revert };
    let thread: ExternalStoreAdapter | undefined;
    function Thread() {
      thread = useSessionThreadRuntime(controller, options);
      return null;
    }
    const Chat = await openChatWindow();
    await render(
      <Chat thread={{ messages: [] }}>
        <Thread />
      </Chat>,
    );
    // The adapter rethrows after reporting, so the rejection of the failed case has to be caught
    // here.
    const edited = thread!.onEdit!({ sourceId: 'm', content: [{ type: 'text', text: 'New' }] } as never).catch(
      () => {},
    );
    expect(events).toEqual(['kept']);
    settle();
    await new Promise((resolve) => setTimeout(resolve));
    // Perhaps it has failed because the page is being left.
    if (end === 'failed') expect(events).toEqual(['kept']);
    await edited;
    expect(events).toEqual(end === 'done' ? ['kept', 'sent', 'dropped'] : ['kept', 'dropped']);
  },
);
