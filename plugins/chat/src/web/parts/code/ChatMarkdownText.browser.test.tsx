/*
 * Renders finished replies in a real browser and checks what a reader would see, copy or select.
 * Most tests open a chat window and let ThreadPrimitive.Messages draw the messages with
 * AssistantMessageContent, so links, code, tables and extensions are tried together. One test
 * drives createMarkdownReader by itself, because it has to set the length of the text at each
 * step. Drawing and highlighting may come late, so checks wait for a first visible sign before
 * they read the document directly.
 */
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { useSdk } from '@vorn/kernel/react';
import { markdownExtensionPoint } from '@vorn/plugin-chat/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { type MarkdownExtension, PageThemeContext } from '@vorn/ui';
import { createElement, Fragment, useEffect } from 'react';
import remarkGfm from 'remark-gfm';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../../testing/openChatWindow';
import { AssistantMessageContent } from '../../transcript/AssistantMessageContent';
import { ChatMarkdownProvider } from './ChatMarkdownText';
import { createMarkdownReader } from './createMarkdownReader';
import { remarkSettledBlocks } from './settledBlocks';

/**
 * Both renders of a test that changes the text use the same id, so they are the same message with
 * other words. A thread with two replies has to give each its own.
 */
const replyOf = (content: string, id = 'reply') =>
  fromThreadMessageLike({ role: 'assistant', content }, id, { type: 'complete', reason: 'stop' });

async function renderReply(text: string) {
  const Chat = await openChatWindow();
  await render(
    <Chat thread={{ messages: [replyOf(text)] }}>
      <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
    </Chat>,
  );
}

it('links of the agent lead out or within its text, never to another page of the window', async () => {
  const text = '[A file](src/a.ts), [a site](https://example.com/) and a note[^1].\n\n[^1]: The note';
  await renderReply(text);
  await expect.element(page.getByRole('link', { name: 'a site' })).toHaveAttribute('href', 'https://example.com/');
  await expect.element(page.getByText('A file')).toHaveAttribute('title', 'src/a.ts');
  // query() does not wait, so this counts only because the line before has already found the
  // words. Without a scheme or a leading "#", ChatLink makes a span with a title and no link.
  expect(page.getByRole('link', { name: 'A file' }).query()).toBeNull();
  const address = location.href;
  // The footnote's address begins with "#". ChatLink prevents the default step and scrolls
  // instead; otherwise the fragment would be added to the window's address.
  await page.getByRole('link', { name: '1', exact: true }).click();
  expect(location.href).toBe(address);
});

it('a link into the settings opens them', async () => {
  const openSettings = vi.fn(async () => {});
  const Chat = await openChatWindow();
  function Settings() {
    const { domainObjects } = useSdk();
    const { get } = domainObjects;
    // Only the navigation object is replaced, and other requests still reach the real get.
    // ChatLink asks for it at the click, long after this render has put the spy in place.
    domainObjects.get = ((object: unknown) =>
      object === navigationObject ? { methods: { openSettings } } : get(object as never)) as typeof get;
    return null;
  }
  await render(
    <Chat thread={{ messages: [replyOf('In [Settings](#/settings/ai-providers).')] }}>
      <Settings />
      <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
    </Chat>,
  );
  await page.getByRole('link', { name: 'Settings' }).click();
  // SETTINGS_LINK takes the section from the address: "#/settings/ai-providers" gives
  // "ai-providers".
  expect(openSettings).toHaveBeenCalledWith({ section: 'ai-providers' });
});

it('a command is copied without the end of its line, so that pasting it does not run it', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await renderReply('```sh\ncd app\nnpm test\n```');
  await page.getByRole('button', { name: 'Copy' }).first().click();
  // Markdown ends the content of a code block with a line break. The one between the two commands
  // must stay, and only the last is left out.
  expect(write).toHaveBeenCalledWith('cd app\nnpm test');
  write.mockRestore();
});

it('code that is shown already takes the colours of another theme', async () => {
  const Chat = await openChatWindow();
  // Made once, outside view, so that both renders get the same message and only the theme differs.
  // Parts that are remembered by their words are then not drawn anew, and the code has to hear of
  // the theme by itself.
  const messages = [replyOf('```ts\nexport const one = 1;\n```')];
  const view = (codeTheme: string) => (
    <Chat thread={{ messages }}>
      <PageThemeContext value={{ scheme: 'light', scope: { 'data-theme': 'light', style: {} }, codeTheme }}>
        <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
      </PageThemeContext>
    </Chat>
  );
  const { rerender } = await render(view('pierre-light'));
  // Null until the highlighter has put the first word into a span, which is why the test waits
  // before it notes the colour.
  const colorOfWord = () => {
    const word = document.querySelector('pre span');
    return word && getComputedStyle(word).color;
  };
  await vi.waitFor(() => expect(colorOfWord()).not.toBeNull());
  const before = colorOfWord();
  await rerender(view('pierre-dark'));
  await vi.waitFor(() => expect(colorOfWord()).not.toBe(before));
});

it('ranges are not struck out', async () => {
  // If one tilde were enough, "2 days, or 3" would be struck out between the two ranges. Two
  // tildes must still work, as in "never".
  await renderReply('It takes 1~2 days, or 3~4 with tests, and ~~never~~ more.');
  const struck = page.getByText('never', { exact: true });
  await expect.element(struck).toBeVisible();
  expect(struck.element().tagName).toBe('DEL');
  await expect.element(page.getByText('1~2 days, or 3~4 with')).toBeVisible();
});

// Each quote or list marker can open a block within the last one, and walks that call themselves,
// such as holdsDefinition, can run out of stack in so deep a tree.
it.each(['> ', '- ', '1. ', '['])('a model that writes %j for ever leaves the chat as it is', async (marker) => {
  await renderReply(`**Before**\n\n${marker.repeat(5000)}deep\n\n**After**`);
  await expect.element(page.getByText(`${marker}${marker}deep`)).toBeVisible();
  // An element must read just "After". Had the whole message fallen back to BareText, the stars
  // would still stand around the word.
  await expect.element(page.getByText('After', { exact: true })).toBeVisible();
});

it('lines break within the cell of a table, and other HTML is shown as it was written', async () => {
  await renderReply('| a |\n|---|\n| one<br>two <b>x</b> |');
  const cell = page.getByRole('cell', { name: 'one' });
  await expect.element(cell).toBeVisible();
  // innerText gives a br as a line break, where textContent would give nothing. The b tags are
  // expected as letters, since toElements makes an element of br alone.
  expect((cell.element() as HTMLElement).innerText).toBe('one\ntwo <b>x</b>');
});

it('what is selected in an answer stays selected while it is written, also when a link is defined at its end', async () => {
  const text = 'A [link] here.\n\n- one\n- two\n\n```ts\nconst a = 1;\n```\n\nMore\n\n[link]: https://example.com/';
  const read = createMarkdownReader({ remarkPlugins: [remarkGfm, remarkSettledBlocks] });
  // The blocks are spread as separate children, so React matches them by their place and they need
  // no keys.
  const textOf = (end: number) => (
    <div data-testid="text">{createElement(Fragment, null, ...read(text.slice(0, end)))}</div>
  );
  // The first text ends just before "two", so the item "one" is there to be selected while the
  // list still grows.
  const begun = text.indexOf('two');
  const view = await render(textOf(begun));
  const item = page.getByText('one', { exact: true }).element();
  getSelection()?.selectAllChildren(item);
  // One more letter with each pass, up to and including the full length. When the definition
  // appears, the reader converts all blocks together instead of taking the known ones, and the
  // item must outlive that too.
  for (let end = begun; end <= text.length; end++) await view.rerender(textOf(end));
  expect(getSelection()?.toString()).toBe('one');
  // The very same element must still be in the document, not a new one with equal words.
  expect(item.isConnected).toBe(true);
  await expect.element(page.getByRole('link', { name: 'link' })).toHaveAttribute('href', 'https://example.com/');
  const written = page.getByTestId('text').element().innerHTML;
  // Two elements with the same test id would leave the locator without a single answer. The new
  // mount then shows that a text grown letter by letter ends as the same HTML.
  await view.unmount();
  await render(textOf(text.length));
  expect(written).toBe(page.getByTestId('text').element().innerHTML);
});

it('words stay selected while others follow them in their paragraph', async () => {
  const Chat = await openChatWindow();
  const view = (content: string) => (
    <Chat thread={{ messages: [replyOf(content)] }}>
      <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
    </Chat>
  );
  const { rerender } = await render(view('some words'));
  const paragraph = page.getByText('some words');
  await expect.element(paragraph).toBeVisible();
  const text = paragraph.element().firstChild!;
  // Selected backwards, from 10, the end of "words", to 5, its start. SelectableText has to put
  // back the anchor and the focus after React has rewritten the text node.
  getSelection()?.setBaseAndExtent(text, 10, text, 5);
  await rerender(view('some words and more'));
  await expect.element(page.getByText('some words and more')).toBeVisible();
  expect(getSelection()?.toString()).toBe('words');
});

it('an extension that fails is left out once for the whole chat, and the others work', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const Chat = await openChatWindow();
  function Extensions() {
    const { extensions } = useSdk();
    useEffect(() => {
      const add = (id: string, implementation: () => MarkdownExtension) =>
        extensions.add(markdownExtensionPoint, { id }, implementation);
      add('marks', () => ({
        decorateComponents: (components) => ({ ...components, del: ({ children }) => <mark>{children}</mark> }),
      }));
      // startExtension catches the error and answers undefined, which flatMap drops from the list,
      // so "marks" is applied without it.
      add('broken', () => {
        throw new Error('no');
      });
    }, [extensions]);
    return null;
  }
  await render(
    <Chat thread={{ messages: ['one', 'two'].map((id) => replyOf('a ~~word~~', id)) }}>
      <Extensions />
      <ChatMarkdownProvider workSessionId="s" workspaceFolders={[]}>
        <ThreadPrimitive.Messages components={{ Message: AssistantMessageContent }} />
      </ChatMarkdownProvider>
    </Chat>,
  );
  // One mark in each of the two messages.
  await vi.waitFor(() => expect(document.querySelectorAll('mark')).toHaveLength(2));
  const told = log.mock.calls.filter(([message]) => String(message).includes('"vorn.chat/broken" failed to start.'));
  log.mockRestore();
  // Extensions start in ChatMarkdownProvider, which stands above both messages. A start for each
  // message would log the failure twice.
  expect(told).toHaveLength(1);
});
