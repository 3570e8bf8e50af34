import type { AppendMessage, CompleteAttachment, ExternalStoreAdapter } from '@assistant-ui/react';
import { nextFrame, toast, typeWords } from '@vorn/ui';
import '@vorn/ui/styles.css';
import { $getRoot, getNearestEditorFromDOMNode, TextNode } from 'lexical';
import { Activity } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EagerAttachmentAdapter } from '../runtime/attachments/attachmentAdapter';
import { PLACEHOLDER_SESSION_STATE } from '../runtime/state/AgentSessionState';
import { contentTextOf } from '../runtime/state/contentText';
import { type QueueControls, sessionExtras } from '../runtime/thread/sessionExtras';
import { ChatSelectionProvider } from '../selection/ChatSelectionProvider';
import { openChatWindow } from '../testing/openChatWindow';
import { ComposerFooter } from './footer/ComposerFooter';
import { ComposerShell } from './ComposerShell';
import { refuseFiles } from './refuseFiles';

const input = () => page.getByRole('textbox', { name: 'Message input' });

/** A composer, and what came of what was done in it. */
async function start({
  queued = [] as string[],
  ...thread
}: Partial<ExternalStoreAdapter> & { queued?: string[] } = {}) {
  const log: string[] = [];
  const note = (what: string) => (message: AppendMessage) =>
    void log.push(
      [what, contentTextOf(message.content), ...(message.attachments ?? []).map(({ name }) => name)].join(' '),
    );
  const Chat = await openChatWindow();
  const controls: QueueControls = {
    paused: false,
    editingId: undefined,
    pause: () => void log.push('pause'),
    resume: () => {},
    reorder: (ids) => void log.push(`reorder ${ids.join(' ')}`),
    beginEdit(id) {
      log.push(`edit ${id}`);
      return id;
    },
    setEditDraft: () => {},
    getEditDraft: () => undefined,
    commitEdit: () => true,
    cancelEdit: () => {},
  };
  await render(
    <Chat
      thread={{
        onCancel: async () => void log.push('stop'),
        adapters: { attachments: new EagerAttachmentAdapter() },
        extras: { messageQueue: controls },
        queue: {
          items: queued.map((id) => ({ id, prompt: id, parts: [{ type: 'text', text: id }] })),
          steerItems: [],
          enqueue: note('send'),
          steer: note('send'),
          move: (id, { lane }) => void log.push(`${lane} ${id}`),
          edit: () => {},
          remove: (id) => void log.push(`remove ${id}`),
        },
        ...thread,
      }}
    >
      <div className="chat-text m-4 w-[524px]">
        <ComposerShell />
        <ComposerFooter />
      </div>
    </Chat>,
  );
  return log;
}

const press = (keys: string) => userEvent.keyboard(keys);

async function write(text: string): Promise<void> {
  await input().click();
  await press(text);
}

test.each([
  ['an idle agent', false],
  ['a working agent, which is not interrupted', true],
])('Enter hands the prompt to %s, Shift+Enter begins a line', async (_agent, isRunning) => {
  const log = await start({ isRunning });
  await write('one{Shift>}{Enter}{/Shift}two{Enter}');
  await expect.poll(() => log).toEqual(['send one\ntwo']);
  await expect.element(input()).toHaveTextContent('');
});

test('words that were written before it was there keep their caret', async () => {
  await start();
  await input().click();
  await typeWords({ before: 'one ', selected: '', after: 'three' });
  const editor = getNearestEditorFromDOMNode(input().element())!;
  // The editor has heard of the caret by then, and draws its words anew when something else happens.
  await nextFrame();
  await nextFrame();
  const drawAnew = () => editor.update(() => $getRoot().getFirstChildOrThrow().markDirty(), { discrete: true });
  addEventListener('news', drawAnew, { once: true });
  dispatchEvent(new Event('news'));
  await press('two ');
  await expect.element(input()).toHaveTextContent('one two three');
});

test('Enter in an empty composer sends the first waiting prompt now', async () => {
  const log = await start({ isRunning: true, queued: ['first', 'second'] });
  await write('{Enter}');
  expect(log).toEqual(['steer first']);
});

test('a double Enter queues the prompt and leaves the running turn alone', async () => {
  const log = await start({ isRunning: true, queued: ['first'] });
  const begun = performance.now();
  await write('more{Enter}');
  await expect.element(input()).toHaveTextContent('');
  const second = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  // However busy the machine is, the presses are close together.
  Object.defineProperty(second, 'timeStamp', { value: begun });
  input().element().dispatchEvent(second);
  expect(log).toEqual(['send more']);
});

test('an Escape that is held, or pressed twice, to close a menu stops no turn', async () => {
  const log = await start({ isRunning: true });
  await page.getByRole('button', { name: 'Select agent' }).click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get');
  onTestFinished(() => time.mockRestore());
  const pressAt = async (at: number, keys: string) => {
    time.mockReturnValue(at);
    await press(keys);
  };
  await pressAt(5000, '{Escape>4/}');
  await expect.element(input()).toHaveFocus();
  await pressAt(5200, '{Escape>4/}');
  expect(log).toEqual([]);
  await pressAt(5450, '{Escape}');
  expect(log).toEqual(['stop']);
});

test('while the agent works the buttons queue and stop', async () => {
  const log = await start({ isRunning: true });
  await write('more');
  await page.getByRole('button', { name: 'Add message to queue' }).click();
  const stop = page.getByRole('button', { name: 'Stop generating' });
  // What is left of a double click on the send button.
  stop.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(log).toEqual(['send more']);
  await stop.click();
  expect(log).toEqual(['send more', 'stop']);
});

test.each(['Add message to queue', 'Stop generating', 'Edit queued message'])(
  'a double click on "%s" presses nothing that comes to its place',
  async (name) => {
    await start({ isRunning: true, queued: ['first'] });
    await write('more');
    await page.getByRole('button', { name }).click();
    const pressed = vi.fn();
    document.body.addEventListener('click', pressed, { once: true });
    document.body.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
    expect(pressed).not.toHaveBeenCalled();
  },
);

test('a turn that begins does not take the keyboard from another place', async () => {
  const Chat = await openChatWindow();
  const view = (isRunning: boolean) => (
    <>
      <input aria-label="Elsewhere" />
      <Chat thread={{ isRunning }}>
        <ComposerShell />
      </Chat>
    </>
  );
  const { rerender } = await render(view(false));
  await page.getByLabelText('Elsewhere').click();
  await rerender(view(true));
  await expect.element(page.getByRole('button', { name: 'Stop generating' })).toBeVisible();
  await press('typed');
  await expect.element(page.getByLabelText('Elsewhere')).toHaveValue('typed');
});

test('words that are drawn anew do not take the keyboard from another place', async () => {
  await start();
  await write('Hello');
  const elsewhere = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => elsewhere.remove());
  elsewhere.focus();
  const editor = getNearestEditorFromDOMNode(input().element())!;
  // As when the agent tells of new commands.
  const drawAnew = async () => {
    editor.registerNodeTransform(TextNode, () => {});
    await new Promise(requestAnimationFrame);
  };
  await drawAnew();
  expect(document.activeElement).toBe(elsewhere);
  // Nor from a dialog whose button has just gone.
  const page = input().element().closest('form')!;
  page.dataset.modalBehind = '';
  elsewhere.blur();
  await drawAnew();
  expect(document.activeElement).toBe(document.body);
});

test('who comes back to the message by key goes on where they were', async () => {
  await start();
  await write('one three{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}');
  const field = input().element() as HTMLElement;
  field.blur();
  field.focus();
  await press('two ');
  await expect.element(input()).toHaveTextContent('one two three');
});

test.each([
  ['replaces what Ctrl+A has selected', { key: 'a', ctrlKey: true }, 'dictated'],
  ['follows what Backspace has left', { key: 'Backspace' }, 'olddictated'],
])('text that comes without a key %s', async (_what, key, expected) => {
  await start();
  await write('old.');
  const [field, common] = [input().element(), { bubbles: true, cancelable: true }];
  field.dispatchEvent(new KeyboardEvent('keydown', { ...key, ...common }));
  const text = new InputEvent('beforeinput', { inputType: 'insertText', data: 'dictated', ...common });
  if (field.dispatchEvent(text)) document.execCommand('insertText', false, 'dictated');
  await expect.element(input()).toHaveTextContent(expected);
});

test('what is pasted right after the caret has moved goes where it is, and replaces nothing', async () => {
  await start();
  await write('one {Control>}a{/Control}');
  const data = new DataTransfer();
  data.setData('text/plain', 'two');
  // Before the browser tells of the move.
  getSelection()?.collapseToEnd();
  input()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  await expect.element(input()).toHaveTextContent('one two');
});

test.each(['a\r\nb', '\n\na\n\n', 'a\n'])('pasted lines arrive as they were, a paragraph each: %j', async (pasted) => {
  const log = await start();
  await write('>{ArrowLeft}<');
  const data = new DataTransfer();
  data.setData('text/plain', pasted);
  input()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  const lines = `<${pasted}|>`.split(/\r?\n/);
  await press('|');
  expect(input().element().childElementCount).toBe(lines.length);
  await press('{Enter}');
  await expect.poll(() => log).toEqual([`send ${lines.join('\n')}`]);
});

test('all lines that are dictated at once are in the prompt', async () => {
  const log = await start();
  await write('>{ArrowLeft}<');
  await cdp().send('Input.insertText', { text: 'a\nb' });
  await press('{Enter}');
  await expect.poll(() => log).toEqual(['send <a\nb>']);
});

test('a long draft takes few paragraphs, and can be changed, copied and sent like every other', async () => {
  const log = await start();
  await write('first line');
  const lines = Array.from({ length: 1000 }, (_, index) => (index % 7 === 3 ? '' : `line ${index}`));
  const [field, data] = [input().element(), new DataTransfer()];
  data.setData('text/plain', `\n${lines.join('\n')}`);
  field.dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  expect(field.childElementCount).toBeLessThan(50);
  // Into an empty line, between two others, and out of one.
  await press(
    '{Control>}{Home}{/Control}{ArrowDown>4/}x{Shift>}{Enter}{/Shift}{Control>}z{/Control}{ArrowDown}{Home}{Backspace}',
  );
  lines.splice(3, 2, `x${lines[4]}`);
  const copied = new DataTransfer();
  await press('{Control>}a{/Control}');
  field.dispatchEvent(new ClipboardEvent('copy', { clipboardData: copied, bubbles: true, cancelable: true }));
  expect(copied.getData('text/plain')).toBe(['first line', ...lines].join('\n'));
  await press('{Enter}');
  await expect.poll(() => log).toEqual([`send ${['first line', ...lines].join('\n')}`]);
});

test('pasted files that read as text go along with the prompt, in their order', async () => {
  const log = await start();
  await write('see');
  const data = new DataTransfer();
  data.items.add(new File(['notes'.repeat(1_000_000)], 'settings.dat'));
  data.items.add(new File(['notes'], 'notes.txt', { type: 'text/plain' }));
  data.items.add(new File(['notes'], 'icon.svg', { type: 'image/svg+xml' }));
  input()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  await expect.poll(() => document.querySelectorAll('.aui-attachment-root')).toHaveLength(3);
  await page.getByRole('button', { name: 'Send message' }).click();
  await expect.poll(() => log).toEqual(['send see settings.dat notes.txt icon.svg']);
});

test('cells of a spreadsheet are pasted as words, and a copied picture as a picture', async () => {
  await start();
  await write('see ');
  const paste = (html: string, text: string) => {
    const data = new DataTransfer();
    data.items.add(new File(['picture'], 'image.png', { type: 'image/png' }));
    data.setData('text/html', html);
    if (text) data.setData('text/plain', text);
    input()
      .element()
      .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  };
  paste('<table><tr><td>Kiwis</td><td>7</td></tr></table>', 'Kiwis\t7');
  await expect.element(input()).toHaveTextContent('see Kiwis 7');
  expect(document.querySelectorAll('.aui-attachment-root')).toHaveLength(0);
  paste('<img src="https://example.com/kiwi.png">', '');
  await expect.poll(() => document.querySelectorAll('.aui-attachment-root')).toHaveLength(1);
});

test('photos that are more than the agent takes with one prompt stay, and the person learns what helps', async () => {
  const log = await start();
  await write('look');
  const size = vi.spyOn(Blob.prototype, 'size', 'get').mockReturnValue(100_300_000);
  onTestFinished(() => size.mockRestore());
  const data = new DataTransfer();
  for (const name of ['a.txt', 'b.txt']) data.items.add(new File(['notes'], name));
  input()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  await expect.poll(() => document.querySelectorAll('.aui-attachment-root')).toHaveLength(2);
  await press('{Enter}');
  await expect
    .poll(() => toast.getToasts().map((one) => 'description' in one && one.description))
    .toEqual(['They have 201 MB, and a message can take 200 MB. Remove some, and send them with the next one.']);
  await page.getByRole('button', { name: 'Remove a.txt' }).click();
  await page.getByRole('button', { name: 'Send message' }).click();
  await expect.poll(() => log).toEqual(['send look b.txt']);
});

test('photos count with what is sent of them', () => {
  const photo = (id: string) => {
    const [file, copy] = [new File(['photo'], id), new File(['copy'], id)];
    Object.defineProperty(file, 'size', { value: 15_000_000 });
    const content = [{ type: 'image', image: '', file: copy }] as unknown as CompleteAttachment['content'];
    return { id, name: id, type: 'image', file, content, status: { type: 'complete' } } as const;
  };
  expect(refuseFiles(Array.from({ length: 20 }, (_, at) => photo(`${at}.jpg`)))).toBe(false);
});

test('whoever has attached a file goes on writing', async () => {
  const log = await start();
  const choose = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (
    this: HTMLInputElement,
  ) {
    const data = new DataTransfer();
    data.items.add(new File(['notes'], 'notes.txt', { type: 'text/plain' }));
    this.files = data.files;
    this.dispatchEvent(new Event('change'));
  });
  onTestFinished(() => choose.mockRestore());
  await page.getByRole('button', { name: 'Add attachment' }).click();
  await expect.poll(() => document.querySelectorAll('.aui-attachment-root')).toHaveLength(1);
  await press('see{Enter}');
  await expect.poll(() => log).toEqual(['send see notes.txt']);
});

test('queued prompts change places by keyboard, and the new place is told', async () => {
  const log = await start({ isRunning: true, queued: ['one', 'two', 'three'] });
  const grips = page.getByRole('button', { name: 'Reorder queued message' });
  (page.getByRole('button', { name: 'Pause queue' }).element() as HTMLElement).focus();
  await press('{Tab}');
  await expect.element(grips.first()).toHaveFocus();
  await press('{ArrowDown}');
  expect(log).toEqual(['reorder two one three']);
  await expect.element(page.getByText('Moved to position 2 of 3')).toBeInTheDocument();
});

test.each([
  ['Send now', 'steer one'],
  ['Delete queued message', 'remove one'],
])('a double click on %j is for one queued prompt, not for the next that comes to its place', async (name, told) => {
  const log = await start({ isRunning: true, queued: ['one', 'two'] });
  await userEvent.dblClick(page.getByRole('button', { name }).first());
  expect(log).toEqual([told]);
});

test('the tip of a button lets the mouse through to the next row', async () => {
  await start({ isRunning: true, queued: ['one', 'two'] });
  const buttons = page.getByRole('button', { name: 'Delete queued message' });
  await buttons.first().hover();
  await expect.element(page.getByText('Delete queued message').last()).toBeVisible();
  await buttons.last().click();
});

test('queued prompts keep their lines when another one joins them', async () => {
  const Chat = await openChatWindow();
  const view = (...queued: string[]) => (
    <Chat thread={{ queue: { items: queued.map((id) => ({ id, prompt: id, parts: [] })), steerItems: [] } as never }}>
      <div className="fixed bottom-0 w-[524px]">
        <ComposerShell />
      </div>
    </Chat>
  );
  const { rerender } = await render(view('one', 'two'));
  const rows = page.getByRole('list', { name: 'Queued messages' }).getByRole('listitem');
  await expect.poll(() => rows.elements().length).toBe(2);
  await rerender(view('one', 'two', 'three'));
  for (let frame = 0; frame < 10; frame++) {
    await new Promise(requestAnimationFrame);
    const tops = rows.elements().map((row) => Math.round(row.getBoundingClientRect().top));
    expect(tops.map((top) => top - tops[0]!)).toEqual([0, 32, 64]);
  }
});

test('Enter twice after the words of a queued prompt does not open it again', async () => {
  const log = await start({ isRunning: true, queued: ['first'] });
  await write('more');
  const edit = page.getByRole('button', { name: 'Edit queued message' });
  // The first one has saved it.
  (edit.element() as HTMLElement).focus();
  await press('{Enter}');
  expect(log).toEqual([]);
  await edit.click();
  expect(log).toEqual(['edit first']);
});

test('an edit in another window can be followed here', async () => {
  const Chat = await openChatWindow();
  const view = (draft: string) => (
    <Chat
      thread={{
        extras: { messageQueue: { editingId: 'one', getEditDraft: () => draft } },
        queue: { items: [{ id: 'one', prompt: 'one', parts: [] }], steerItems: [] } as never,
      }}
    >
      <ComposerShell />
    </Chat>
  );
  const { rerender } = await render(view('on'));
  const editor = page.getByRole('textbox', { name: 'Edit queued message' });
  await expect.element(editor).toHaveValue('on');
  await rerender(view('one more'));
  await expect.element(editor).toHaveValue('one more');
});

test('Shift+Tab goes to the next agent, and a model is chosen with its effort', async () => {
  await start();
  await write('{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByRole('button', { name: 'Select agent' })).toHaveAccessibleDescription('Plan');
  await page.getByRole('button', { name: 'Select model' }).click();
  await press('codex');
  // Another provider may have a model of this name.
  await expect.element(page.getByRole('option')).toHaveTextContent('CodexOpenAI');
  await press('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Select model' })).toHaveTextContent(/^Codex$/);
  await expect.element(input()).toHaveFocus();
});

test('who types on in an open menu of the composer writes, and chooses nothing', async () => {
  await start();
  await write('now ');
  const agent = page.getByRole('button', { name: 'Select agent' });
  await agent.click();
  await expect.element(page.getByRole('menu')).toHaveFocus();
  await press('please go on');
  await expect.element(input()).toHaveTextContent('now please go on');
  await expect.element(agent).toHaveAccessibleDescription('Code');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

test('who opens a menu of the composer by key finds an entry by its letter, and sends nothing', async () => {
  const log = await start();
  await write('half a ');
  const agent = page.getByRole('button', { name: 'Select agent' });
  (agent.element() as HTMLElement).focus();
  await press('{Enter}');
  await expect.element(page.getByRole('menuitemradio', { name: 'Code' })).toHaveFocus();
  await press('p{Enter}');
  await expect.element(agent).toHaveAccessibleDescription('Plan');
  await expect.element(input()).toHaveTextContent(/^half a$/);
  expect(log).toEqual([]);
});

/** Of a chat that has had a prompt. */
const inChat = (model: { providerID: string; id: string }) => ({
  extras: sessionExtras.provide({
    session: { id: 'c', agent: 'code', model },
    state: PLACEHOLDER_SESSION_STATE,
  } as never),
  adapters: { threadList: { threadId: 'c', threads: [{ status: 'regular', id: 'c', remoteId: 'c' } as const] } },
});

test('a chat keeps its model with another agent, whatever was chosen in other chats', async () => {
  await start(inChat({ providerID: 'openai', id: 'codex' }));
  const model = page.getByRole('button', { name: 'Select model' });
  await expect.element(model).toHaveTextContent('Codex');
  await input().click();
  await press('{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByRole('button', { name: 'Select agent' })).toHaveAccessibleDescription('Plan');
  await expect.element(model).toHaveTextContent('Codex');
});

test('who writes in a chat whose model is gone learns first where the words go', async () => {
  await start(inChat({ providerID: 'gone', id: 'old-model' }));
  const note = page.getByText('The model old-model is no longer available. Your next message goes to Claude Sonnet.');
  await expect.element(note).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(note).not.toBeInTheDocument();
});

test('the first favourite leaves the list of models where it is', async () => {
  await start();
  await page.getByRole('button', { name: 'Select model' }).click();
  const provider = page.getByRole('button', { name: 'Anthropic' });
  await expect.element(provider).toHaveAttribute('aria-pressed', 'true');
  const second = page.getByRole('option').last();
  await press('{ArrowDown}');
  await expect.element(second).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('button', { name: 'Add to favorites' }).click();
  await expect.element(page.getByRole('button', { name: 'Remove from favorites' })).toBeInTheDocument();
  await expect.element(provider).toHaveAttribute('aria-pressed', 'true');
  await expect.element(second).toHaveTextContent('Claude Tiny');
});

test('a composer that goes while its session is hidden lets go of what was on the page', async () => {
  const Chat = await openChatWindow();
  const inSession = (mode: 'visible' | 'hidden') => (
    <Chat thread={{}}>
      <Activity mode={mode}>
        <ComposerShell />
      </Activity>
    </Chat>
  );
  const { rerender } = await render(inSession('visible'));
  await expect.element(input()).toBeVisible();
  const element = input().element();
  await rerender(inSession('hidden'));
  expect(getNearestEditorFromDOMNode(element)).not.toBeNull();
  await rerender(<Chat thread={{}}>{null}</Chat>);
  await vi.waitFor(() => expect(getNearestEditorFromDOMNode(element)).toBeNull());
});

test("the window's first picture, which names the model, stays until the model is known", async () => {
  const Chat = await openChatWindow({ hasModels: false });
  await render(
    <Chat thread={{}}>
      <ComposerShell />
    </Chat>,
  );
  const model = page.getByRole('button', { name: 'Loading models' });
  await expect.element(model).toBeVisible();
  expect(model.element().querySelector('[data-awaited]')).not.toBeNull();
});

test('a prompt that is sent before the models are known goes to the one that was chosen', async () => {
  const Chat = await openChatWindow({ hasModels: false });
  const onSelection = vi.fn();
  await render(
    <Chat thread={{}}>
      <ChatSelectionProvider paneId="draft" workSessionId="s" isDraft onSelection={onSelection}>
        {null}
      </ChatSelectionProvider>
    </Chat>,
  );
  const model = { providerID: 'anthropic', modelID: 'sonnet' };
  await vi.waitFor(() => expect(onSelection).toHaveBeenLastCalledWith(expect.objectContaining({ model })));
});
