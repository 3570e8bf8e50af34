/*
 * Checks in a real browser that `ComposerRegistration` and `ComposerService` lose nothing and
 * double nothing while composer, files and chat arrive at different times. The first test lets
 * stored files come after the composer has registered. The second types while the chat is still
 * loading, takes the view away and mounts it again. Both use the real service with a faked sdk,
 * and look at the outcome: the attachments in the thread, or the text that was saved.
 */
import { type CompleteAttachment, useAuiState } from '@assistant-ui/react';
import type { PluginSdk } from '@vorn/kernel';
import { draftsObject } from '@vorn/plugin-chat/contracts';
import { useRef } from 'react';
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { ComposerService } from '../composer/service/ComposerService';
import { useComposerPlace } from '../common/composerContext';
import type { DraftFileStore } from '../composer/service/DraftFiles';
import { openChatWindow } from '../testing/openChatWindow';
import { ComposerRegistration } from './ComposerRegistration';

/**
 * Joins the names with commas, so a file added twice would show as p.txt,p.txt and fail the exact
 * match.
 */
const FileNames = () => (
  <output>{useAuiState(({ thread }) => thread.composer.attachments.map(({ name }) => name).join())}</output>
);

const file = (name: string): CompleteAttachment => ({
  id: name,
  name,
  type: 'document',
  content: [],
  status: { type: 'complete' },
});

it('the files of several drafts arrive together, and each is in its composer once', async () => {
  const Chat = await openChatWindow();
  // The promise's executor runs at once and replaces this empty function, so the later call
  // releases `load`.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => (arrive = resolve));
  const store: DraftFileStore = {
    async load() {
      await arrived;
      // One draft for pane p and one for pane q, both in session s. Only pane p is mounted, so
      // q.txt must not turn up in its composer.
      return ['p', 'q'].map((pane) => [`s\n${pane}`, [file(`${pane}.txt`)]]);
    },
    save: async () => {},
  };
  const sdk = { domainObjects: { get: () => null, track: () => {} } } as unknown as PluginSdk;
  const composers = new ComposerService(sdk, { id: 'page', whenGone: async () => {} }, { store });
  function Registration() {
    const place = useComposerPlace();
    const root = useRef(null);
    // Without a chat the registration is ready at once, so the composer is registered before the
    // files are released.
    return <ComposerRegistration {...{ composers, place, root }} paneId="p" chatId={null} keyboardRef={() => {}} />;
  }
  await render(
    <Chat thread={{}}>
      <Registration />
      <FileNames />
    </Chat>,
  );
  // Comes after the awaited render on purpose: the files have to reach a composer that is already
  // there.
  arrive();
  await expect.element(page.getByRole('status')).toHaveTextContent(/^p\.txt$/);
});

it('what is typed for a chat that loads is kept, also when its view has gone meanwhile and come back', async () => {
  const Chat = await openChatWindow();
  // Plays the saved draft. `getState` builds its answer from it on each call, so the second round
  // finds what the first one saved.
  let kept = '';
  const drafts = {
    getState: () => ({ drafts: { s: { text: '', panes: { p: kept } } } }),
    methods: { setText: async ({ text }: { text: string }) => void (kept = text) },
  };
  const get = ({ id }: { id: string }) => (id === draftsObject.id ? drafts : null);
  const sdk = { domainObjects: { get, track: () => {} } } as unknown as PluginSdk;
  const composers = new ComposerService(sdk, { id: 'page', whenGone: async () => {} });
  function LoadingChat() {
    // The place comes from the surrounding `Chat`, and the registration takes its session from it.
    const place = useComposerPlace();
    const root = useRef(null);
    return (
      <div ref={root}>
        <button>Beside</button>
        <ComposerRegistration {...{ composers, place, root }} paneId="p" chatId="c" keyboardRef={() => {}} />
      </div>
    );
  }
  // The index is the key, so each round mounts a new chat. The texts differ so that the result
  // tells the failures apart: bab alone would mean that the second round replaced the first.
  for (const [key, text] of ['ab', 'bab'].entries()) {
    const { unmount } = await render(
      <Chat key={key} thread={{}}>
        <LoadingChat />
      </Chat>,
    );
    // The button lies within `root` but is no input. Keys pressed there are meant for the awaited
    // composer, because the registration accepts any focus inside `root`.
    page.getByRole('button').element().focus();
    await userEvent.keyboard(text);
    // Unmounting while the composer is still awaited makes the registration call `leaveComposer`,
    // the step that must not lose the typed words.
    await unmount();
  }
  // Polled, because saving is asynchronous and may end after the last unmount.
  await expect.poll(() => kept).toBe('abbab');
});
