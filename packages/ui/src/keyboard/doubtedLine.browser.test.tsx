/*
 * Presses keys in a real browser and checks when `doubtedLine.ts` withholds an Enter: in a line in
 * doubt, right after an Enter that has moved the keyboard, or while the key is merely held. The
 * doubt, the last press and the time of the leading Enter are module variables there, so they
 * outlive a test and reach the next one. Several tests therefore mock `timeStamp`, or press Shift
 * first to begin with a press of their own. Two tests let `tellDoubt` hand that state to a frame
 * and read the messages that arrive.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { doubtLine } from './doubtedLine';
import { LINE_DOUBTED } from './keepKeysInOrder';
import { notePage, tellDoubt } from './lateKeys';
import { typeKeys } from './typeKeys';

const add = <Added extends HTMLElement>(element: Added): Added => {
  document.body.append(element);
  // Tied to the running test, so the element also goes when an assertion throws.
  onTestFinished(() => element.remove());
  return element;
};

test('what is typed behind an Enter that was left out does not run in one line with it, however long the person has paused', async () => {
  const ran: string[] = [];
  const [shell, other] = [add(document.createElement('input')), add(document.createElement('input'))];
  for (const field of [shell, other])
    field.addEventListener('keydown', ({ key }) => key === 'Enter' && ran.push(field.value));
  // Only the events' clock is faked. `doubtLine` still reads `performance.now()`, so `now` has to
  // start from there for the two to compare.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get');
  onTestFinished(() => time.mockRestore());
  let now = performance.now();
  const typeAfterPause = async (keys: string) => {
    now += 5000;
    time.mockReturnValue(now);
    await userEvent.keyboard(keys);
  };
  shell.focus();
  doubtLine();
  time.mockReturnValue(now);
  await userEvent.keyboard('rm old{Enter}');
  // Shift, L and s count as writing on where the Enter was left out, so 5000 ms do not end the
  // doubt. Each moves it up to `now`, and the Enter, 0 ms behind, is left out too.
  await typeAfterPause('{Shift>}L{/Shift}s{Enter}');
  expect(ran).toEqual([]);
  other.focus();
  // Nothing was left out in this field, so 5000 ms, more than `NOTICING_MS`, end the doubt at the
  // first letter. It ends for the shell as well, whose Enters run below.
  await typeAfterPause('elsewhere{Enter}');
  expect(ran.splice(0)).toEqual(['elsewhere']);
  shell.focus();
  await typeAfterPause('{Enter}!{Enter}');
  expect(ran).toEqual(['rm oldLs', 'rm oldLs!']);
});

test('the page of a frame learns once that an Enter was left out on the way there', async () => {
  const place = add(document.createElement('div'));
  const frame = place.appendChild(document.createElement('iframe'));
  place.tabIndex = -1;
  place.focus();
  notePage(frame.contentWindow!, location.origin);
  const told: unknown[] = [];
  frame.contentWindow!.addEventListener(
    'message',
    ({ data }) => data.type === LINE_DOUBTED && told.push(data.isUnended),
  );
  doubtLine();
  // It is left out at the div, which contains the frame. `takeUnended` looks for that and clears
  // it, so the second message says false.
  await typeKeys([new KeyboardEvent('keydown', { key: 'Enter' })]);
  tellDoubt(frame);
  tellDoubt(frame);
  await expect.poll(() => told).toEqual([true, false]);
});

test('of an Enter that is pressed twice the second one does not end a line to which the first has led', async () => {
  const ended = vi.fn();
  const [search, shell] = [add(document.createElement('input')), add(document.createElement('input'))];
  shell.addEventListener('keydown', ({ key }) => key === 'Enter' && ended());
  search.addEventListener('keydown', ({ key }) => key === 'Enter' && shell.focus());
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get');
  onTestFinished(() => time.mockRestore());
  const pressAt = async (at: number, keys: string) => {
    time.mockReturnValue(performance.now() + at);
    await userEvent.keyboard(keys);
  };
  search.focus();
  // The letter makes the next Enter a press of its own, and its late time ends the doubt that the
  // test before has left.
  await pressAt(4000, 'a');
  await pressAt(5000, '{Enter}');
  // About 200 ms is within `DOUBLE_PRESS_MS`, so `pressed.at` stays that of the first Enter and
  // still equals `ledAt`.
  await pressAt(5200, '{Enter}');
  expect(ended).not.toHaveBeenCalled();
  await pressAt(5300, 'ls{Enter}');
  expect(ended).toHaveBeenCalledTimes(1);
  search.focus();
  await pressAt(7000, '{Enter}');
  // About 2000 ms apart it is a new press, which no longer matches `ledAt`.
  await pressAt(9000, '{Enter}');
  expect(ended).toHaveBeenCalledTimes(2);
});

test('an Enter that was pressed for a place to come counts there', async () => {
  const ended = vi.fn();
  const [before, shell] = [add(document.createElement('input')), add(document.createElement('input'))];
  shell.addEventListener('keydown', ended);
  const held: KeyboardEvent[] = [];
  before.addEventListener('keydown', (event) => event.key === 'Enter' && held.push(event));
  before.focus();
  // Shift clears `pressed`, which the mocked times above have put seconds ahead. Without it this
  // Enter would pass for the rest of that older press.
  await userEvent.keyboard('{Shift}{Enter}');
  shell.focus();
  await typeKeys(held);
  expect(ended).toHaveBeenCalledOnce();
});

test('the page of a frame learns only once of the Enter that has led there, however often it asks', async () => {
  const search = add(document.createElement('input'));
  const frame = add(document.createElement('iframe'));
  notePage(frame.contentWindow!, location.origin);
  const told: unknown[] = [];
  frame.contentWindow!.addEventListener('message', ({ data }) => told.push(typeof data.ledAgo));
  const beside = add(document.createElement('button'));
  search.addEventListener('keydown', ({ key }) => key === 'Enter' && beside.focus());
  search.focus();
  await userEvent.keyboard('{Shift}{Enter}');
  tellDoubt(frame);
  tellDoubt(frame);
  await expect.poll(() => told).toEqual(['number', 'undefined']);
});

test('an Enter that is held presses one button, and breaks lines only where it was pressed', async () => {
  const pressed: string[] = [];
  const addButton = (name: string, press = () => {}) => {
    const button = add(document.createElement('button'));
    button.addEventListener('click', () => [pressed.push(name), press()]);
    return button;
  };
  const text = add(document.createElement('textarea'));
  const menu = add(document.createElement('div'));
  menu.role = 'menu';
  const entry = menu.appendChild(addButton('entry'));
  addButton('next file').focus();
  await userEvent.keyboard('{Shift}{Enter>4/}');
  addButton('open menu', () => entry.focus()).focus();
  // The click on the first keydown moves the keyboard to the entry. The three repeats find another
  // place than the one where the press began, and are dropped.
  await userEvent.keyboard('{Shift}{Enter>4/}');
  addButton('write', () => text.focus()).focus();
  await userEvent.keyboard('{Shift}{Enter>4/}');
  expect(pressed).toEqual(['next file', 'open menu', 'write']);
  expect(text.value).toBe('');
  await userEvent.keyboard('a{Enter>3/}b');
  expect(text.value).toBe('a\n\n\nb');
});

test('who goes from a cell into its text by Enter breaks the line there with the next one, however soon', async () => {
  const cell = add(document.createElement('div'));
  cell.tabIndex = 0;
  const text = cell.appendChild(document.createElement('textarea'));
  text.ariaMultiLine = 'true';
  cell.addEventListener('keydown', (event) => {
    if (event.target !== cell || event.key !== 'Enter') return;
    // Otherwise this same Enter would break a line in the text that gets the keyboard now.
    event.preventDefault();
    text.focus();
  });
  cell.focus();
  await userEvent.keyboard('{Shift}{Enter}{Enter}b');
  expect(text.value).toBe('\nb');
});
