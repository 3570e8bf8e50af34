/*
 * Runs the composer in a real browser and watches mentions, command chips and drafts from the
 * keyboard to the sent message. Most tests begin with start, which opens a chat whose file source
 * leaves its searches pending. The test then answers or fails them by hand and so decides the
 * order of events. Sent messages are collected as JSON, so that the written tokens can be compared
 * as well as what the field shows.
 */
import { useAui } from '@assistant-ui/react';
import '@vorn/ui/styles.css';
import { useSdk } from '@vorn/kernel/react';
import { chatCommandIds, clientSlashCommandPoint, type MentionItem } from '@vorn/plugin-chat/contracts';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../../testing/openChatWindow';
import { ComposerShell } from '../ComposerShell';

/**
 * One search that the composer has asked for, with the means to settle it from the test.
 */
type Search = { query: string; signal: AbortSignal; answer: (items: MentionItem[]) => void; fail: () => void };

/** Stands for a draft that comes back. */
function DraftButton({ text }: { text: string }) {
  // The text is set through the composer's state, not by keys, so it does not count as writing.
  const aui = useAui();
  return (
    <button type="button" onClick={() => aui.composer().setText(text)}>
      Bring the draft back
    </button>
  );
}

/**
 * Gives back live arrays: they go on filling while the test types, which is why the tests poll
 * them.
 */
async function start() {
  const searches: Search[] = [];
  const sent: string[] = [];
  const Chat = await openChatWindow({
    files: {
      // The promise stays open until the test calls answer or fail, and the signal is kept to see
      // whether the composer gave the search up.
      search: (query, { signal }) =>
        new Promise((answer, reject) =>
          searches.push({ query, signal, answer, fail: () => reject(new Error('broken')) }),
        ),
      resolve: ({ id }) => ({ text: id }),
    },
  });
  // The content is kept as a string, so a test can look for a token without knowing how the parts
  // are divided.
  const onNew = async ({ content }: { content: readonly object[] }) => void sent.push(JSON.stringify(content));
  await render(
    <Chat thread={{ onNew }}>
      <div style={{ paddingTop: 300 }}>
        <ComposerShell />
      </div>
      <DraftButton text="see @re" />
    </Chat>,
  );
  // The field needs the focus before any test types.
  await page.getByRole('textbox', { name: 'Message input' }).click();
  return { searches, sent };
}

/**
 * The id doubles as the label, so the token reads the same name twice, as in [a.ts]{name=a.ts}.
 */
const file = (id: string): MentionItem => ({ id, label: id });

test('letters typed fast end the earlier searches, and the old list stays until the last one answers', async () => {
  const { searches, sent } = await start();
  await userEvent.keyboard('see @');
  // The bare character already searches, before any letter follows it.
  await expect.poll(() => searches.length).toBe(1);
  searches[0]!.answer([file('old.ts')]);
  await expect.element(page.getByRole('option', { name: 'old.ts' })).toBeVisible();
  await userEvent.keyboard('new');
  await expect.poll(() => searches.at(-1)?.query).toBe('new');
  // The first search was answered and the last is still open, so only those between them must have
  // been aborted.
  expect(searches.slice(1, -1).every(({ signal }) => signal.aborted)).toBe(true);
  // No answer to the new letters has come yet; the list must not go blank in the meantime.
  await expect.element(page.getByRole('option', { name: 'old.ts' })).toBeVisible();
  searches.at(-1)!.answer([file('new.ts')]);
  await expect.element(page.getByRole('option', { name: 'new.ts' })).toBeVisible();
  // The first Enter chooses the file and the second sends the message.
  await userEvent.keyboard('{Enter}now{Enter}');
  await expect.poll(() => sent.join()).toContain('[new.ts]{name=new.ts} now');
});

test('an Enter that is held on a file chooses it, and does not send the half-written message', async () => {
  const { searches, sent } = await start();
  await userEvent.keyboard('see @');
  await expect.poll(() => searches.length).toBe(1);
  searches[0]!.answer([file('a.ts')]);
  await expect.element(page.getByRole('option', { name: 'a.ts' })).toBeVisible();
  // Enter goes down four times before it is released. The first chooses the file, and the repeats
  // must not send, or the message would leave without its last word.
  await userEvent.keyboard('{Enter>4/}now{Enter}');
  await expect.poll(() => sent.join()).toContain('[a.ts]{name=a.ts} now');
});

test('a list that opens again is asked for anew: files come and go', async () => {
  const { searches } = await start();
  await userEvent.keyboard('see @');
  await expect.poll(() => searches.length).toBe(1);
  searches[0]!.answer([file('old.ts')]);
  await expect.element(page.getByRole('option', { name: 'old.ts' })).toBeVisible();
  // Removing the character closes the list, and typing it again must start a second search instead
  // of showing the first answer.
  await userEvent.keyboard('{Backspace}@');
  await expect.poll(() => searches.length).toBe(2);
  await expect.element(page.getByRole('option', { name: 'old.ts' })).not.toBeInTheDocument();
  searches[1]!.answer([file('new.ts')]);
  await expect.element(page.getByRole('option', { name: 'new.ts' })).toBeVisible();
});

test('a mention that is copied with the words around it is one where they are pasted, and its name elsewhere', async () => {
  const { searches, sent } = await start();
  // The clipboard of the computer is also that of the tests beside this one.
  const copied = new DataTransfer();
  // The data is copied while the event is being handled, because a clipboard event's data can't be
  // read afterwards.
  const onCopy = ({ clipboardData }: ClipboardEvent) => {
    for (const type of clipboardData?.types ?? []) copied.setData(type, clipboardData!.getData(type));
  };
  // Listening on the document lets the editor's own handler fill the data first as the event
  // bubbles up.
  document.addEventListener('copy', onCopy, { once: true });
  await userEvent.keyboard('see @');
  await expect.poll(() => searches.length).toBe(1);
  searches[0]!.answer([file('a.ts')]);
  await expect.element(page.getByRole('option', { name: 'a.ts' })).toBeVisible();
  // After the choice everything is selected and copied; End then drops the selection, so the paste
  // lands behind " or ".
  await userEvent.keyboard('{Enter}now{Control>}ac{/Control}{End} or ');
  // A made-up event pastes nothing by itself: the text can only come from the editor's handler.
  const pasting = new ClipboardEvent('paste', { clipboardData: copied, bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(pasting);
  await userEvent.keyboard('!');
  // Plain text carries the visible name with its character, not the token.
  expect(copied.getData('text/plain')).toBe('see @a.ts now');
  // The field shows no blank between chip and word, since the chip stands for it; the sent message
  // below has it again.
  await expect
    .element(page.getByRole('textbox', { name: 'Message input' }))
    .toHaveTextContent('see a.tsnow or see a.tsnow!');
  await userEvent.keyboard('{Enter}');
  const token = ':m_vorn_sample_files[a.ts]{name=a.ts}';
  await expect.poll(() => sent.join()).toContain(`see ${token} now or see ${token} now!`);
});

// A name is read to its end, so /compacted is not compact with two letters behind it, and a second
// /compact on the line stays words.
test.each([
  ['typed by hand', '/compact now', ['compact']],
  ['after blanks and with a line below', ' /compact{Shift>}{Enter}{/Shift}now', ['compact']],
  ['with words before it', '/compact now{Control>}{Home}{/Control}please ', []],
  ['named once more', '/compact and /compact ', ['compact']],
  ['that nobody knows', '/compacted now', []],
])('a command looks like one where it is one: %s', async (_what, keys, chips) => {
  await start();
  await userEvent.keyboard(keys);
  // Reads the chips from the page in their order, so an empty list means that only words are
  // shown.
  const shown = () => [...document.querySelectorAll('[data-directive-id]')].map(({ textContent }) => textContent);
  await expect.poll(shown).toEqual(chips);
});

// The command list changes here while the text does not, so the editor has to read the same words
// anew.
test('a command that is removed is words again, also in a draft that begins with it', async () => {
  function Tidy() {
    const { extensions } = useSdk();
    const [command, setCommand] = useState<{ remove: () => unknown }>();
    const add = () =>
      extensions.add(clientSlashCommandPoint, {
        id: 'tidy',
        command: chatCommandIds.compact,
        name: 'tidy',
        aliases: [],
      });
    // The first click adds the command and keeps its handle; the next one removes it through that
    // handle.
    return <button onClick={() => (command ? command.remove() : setCommand(add()))}>Add or remove</button>;
  }
  const Chat = await openChatWindow();
  await render(
    <Chat thread={{}}>
      <ComposerShell />
      <Tidy />
    </Chat>,
  );
  const button = page.getByRole('button', { name: 'Add or remove' });
  await button.click();
  await page.getByRole('textbox', { name: 'Message input' }).click();
  await userEvent.keyboard('/tidy now');
  const chip = page.getByLabelText('action: tidy');
  await expect.element(chip).toBeVisible();
  await button.click();
  await expect.element(chip).not.toBeInTheDocument();
  // Only the chip may go. The words it stood for must still be there.
  await expect.element(page.getByRole('textbox', { name: 'Message input' })).toHaveTextContent('/tidy now');
});

test('a draft that ends in a mention offers nothing until somebody goes on writing', async () => {
  const { searches } = await start();
  await page.getByRole('button', { name: 'Bring the draft back' }).click();
  const field = page.getByRole('textbox', { name: 'Message input' });
  await expect.element(field).toHaveTextContent('see @re');
  await field.click();
  expect(searches).toEqual([]);
  // One typed letter counts as writing, and the search then takes the whole word: re and a make
  // rea.
  await userEvent.keyboard('{End}a');
  await expect.poll(() => searches.at(-1)?.query).toBe('rea');
});

test('a source that fails offers nothing, says so in the console, and Enter sends the words', async () => {
  // The warning is expected, so it is caught for the check below and kept out of the test's
  // output.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { searches, sent } = await start();
  await userEvent.keyboard('Ask @');
  await expect.poll(() => searches.length).toBe(1);
  searches[0]!.fail();
  await expect.element(page.getByText('No matching files')).toBeVisible();
  expect(warn.mock.calls.join()).toContain('vorn.sample/files could not search mentions');
  // The popover is open but has nothing to choose, so Enter must reach the composer and send.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => sent.join()).toContain('Ask @');
});

test('a thread that cannot keep words yet takes none, and says so when that lasts', async () => {
  const Chat = await openChatWindow();
  const view = (thread: object) => (
    <Chat thread={thread}>
      <ComposerShell />
    </Chat>
  );
  // Overriding the extras with undefined gives a thread that isn't ready; the later rerender
  // leaves the override out.
  const { rerender } = await render(view({ extras: undefined }));
  const field = () => document.querySelector('[data-qa-id=vorn-composer-input]');
  // The field is there from the beginning but can't be edited, so no typed words are lost.
  await expect.poll(() => field()?.getAttribute('contenteditable')).toBe('false');
  await expect.element(page.getByText('Loading chat…')).toBeVisible();
  await rerender(view({}));
  await expect.poll(() => field()?.getAttribute('contenteditable')).toBe('true');
  await expect.element(page.getByText('Loading chat…')).not.toBeInTheDocument();
});
