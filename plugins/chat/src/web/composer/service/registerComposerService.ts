/*
 * Sets up the composer service of a window and ties it to the rest of the program. The service
 * gets a file store, two broadcast channels and a page identity built on web locks; the object and
 * commands registered here pass their calls on to it. Channels and listeners end when the SDK
 * disposes of the plugin.
 */
import type { PluginSdk } from '@vorn/kernel';
import { composerObject, chatPlugin } from '@vorn/plugin-chat/contracts';
import { PAGE_ID } from '../../runtime/queue/pageId';
import { ComposerService } from './ComposerService';
import { createFileStore } from './createFileStore';
import { formatMentionToken } from '../mentions/mentionTokens';
import type { Page } from './SentPrompts';
import { trackComposerFocus } from './trackComposerFocus';

/** A page holds a lock of its name as long as it lives. */
function joinPages(): Page {
  const lockOf = (id: string) => `vorn.chat/pages/${id}`;
  // The promise never settles, so the lock stays held until the browser frees it along with the
  // page.
  void navigator.locks.request(lockOf(PAGE_ID), () => new Promise(() => {}));
  // Waits in line until the other page's lock is free, then gives it back at once, so others who
  // wait get their turn. If nobody holds the lock, it resolves right away.
  return { id: PAGE_ID, whenGone: (other) => navigator.locks.request(lockOf(other), () => {}) };
}

/** Any press but that of a letter may close the pane or the program, and nobody could send what was written last. */
function flushBeforeClosing(sdk: PluginSdk, composers: ComposerService): void {
  const listening = new AbortController();
  sdk.onDispose(() => listening.abort());
  const options = { capture: true, signal: listening.signal };
  const flush = () => composers.flushDrafts();
  for (const event of ['pointerdown', 'pagehide']) addEventListener(event, flush, options);
  // Pressing Ctrl alone already counts, since its own keydown has `ctrlKey` set, so the flush
  // comes before the second key of the chord.
  const flushBeforeChord = ({ ctrlKey, altKey, metaKey }: KeyboardEvent) => {
    if (ctrlKey || altKey || metaKey) flush();
  };
  addEventListener('keydown', flushBeforeChord, options);
}

export function registerComposerService(sdk: PluginSdk): ComposerService {
  const openChannel = (name: string) => {
    const channel = new BroadcastChannel(name);
    sdk.onDispose(() => channel.close());
    return channel;
  };
  const files = { store: createFileStore(), otherWindows: openChannel('vorn.chat/draft-files') };
  const composers = new ComposerService(sdk, joinPages(), files, openChannel('vorn.chat/inserted-text'));
  const provider = sdk.domainObjects.provide(composerObject, () => ({
    initialState: { focusedWorkSessionId: null },
    methods: {
      focus: (target) => composers.focusSession(target),
      insert: (input) => composers.insert(input),
      insertMention: ({ workSessionId, source, ...mention }) =>
        composers.insert({ workSessionId, text: formatMentionToken(source, mention) }),
      startChat: (input) => composers.startChat(input),
    },
  }));
  // The methods above need the service, so it is made first and gets its provider afterwards.
  composers.provideThrough(provider);
  flushBeforeClosing(sdk, composers);
  sdk.onDispose(trackComposerFocus(sdk, composers));
  sdk.extensions.implement(chatPlugin.commands['focus-composer'], () => composers.focusSession());
  // The composer hears these keys itself. As commands they can be given other keys.
  for (const id of ['send-message', 'new-line', 'cycle-agent'] as const) {
    sdk.extensions.implement(chatPlugin.commands[id], () => {});
  }
  return composers;
}
