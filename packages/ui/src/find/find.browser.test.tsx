/*
 * Drives the find bar the way a user does, in a real browser: most tests render panes in
 * FindScope, press the shortcut, type, and read the outcome from the spoken counter and from the
 * page's CSS highlights. Two tests leave out React and drive FindInPane directly under fake
 * timers, where the moment of a change during a search matters. Selection, focus and the highlight
 * registry belong to the page and are shared by the tests. Content comes in or is drawn anew while
 * a query stands, and the counter must then still name the same word.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button, FindScope, useIsFindOpen } from '@vorn/ui';
import { FindInPane } from './FindInPane';
import { liveRange } from './textSearch';
import '@vorn/ui/styles.css';

// The selection belongs to the page, not to the rendered tree, and the bar takes its query from
// it.
afterEach(() => getSelection()?.removeAllRanges());

const field = page.getByRole('textbox', { name: 'Find' });
const status = page.getByRole('status');
/**
 * Static ranges can't give their text, so each goes through liveRange first. A name that isn't
 * registered reads as no matches.
 */
const highlighted = (name: string) => [...(CSS.highlights.get(name) ?? [])].map((match) => String(liveRange(match)));
const pressFind = () => userEvent.keyboard('{Control>}f{/Control}');

/**
 * Shows by its second paragraph whether the open state reaches the content, and grows by one match
 * behind the others with each click.
 */
function Transcript() {
  const [text, setText] = useState('one two one');
  return (
    <>
      <p>{text}</p>
      <p>{useIsFindOpen() ? 'all rows' : 'rows in view'}</p>
      <Button onClick={() => setText(`${text} one`)}>Stream</Button>
    </>
  );
}

test('finds the selected word, steps in a circle and follows the text', async () => {
  await render(
    <FindScope qaPrefix="chat">
      <Transcript />
    </FindScope>,
  );
  // Units 8 to 11 are the second "one", so the search has to begin there, at match 2, and not at
  // the first.
  const words = page.getByText('one two one').element().firstChild as Text;
  getSelection()?.setBaseAndExtent(words, 8, words, 11);
  await pressFind();
  await expect.element(field).toHaveValue('one');
  await expect.element(field).toHaveFocus();
  await expect.element(status).toHaveTextContent('Match 2 of 2');
  await expect.element(page.getByText('all rows')).toBeVisible();
  // The current match is painted under its own name only: two matches give one entry in each list.
  expect(highlighted('vorn-find')).toEqual(['one']);
  expect(highlighted('vorn-find-active')).toEqual(['one']);

  // Enter on the last match wraps to the first, and Shift+Enter on the first wraps back to the
  // last.
  await userEvent.keyboard('{Enter}');
  await expect.element(status).toHaveTextContent('Match 1 of 2');
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(status).toHaveTextContent('Match 2 of 2');

  // The new word comes behind the current match, so only the total changes.
  await page.getByRole('button', { name: 'Stream' }).click();
  await expect.element(status).toHaveTextContent('Match 2 of 3');

  // Blanks fold to a single space, which findInBlocks doesn't search for. The query still isn't
  // empty, so the counter says "No matches" instead of nothing.
  await field.fill('  ');
  await expect.element(status).toHaveTextContent('No matches');
  await expect.element(page.getByRole('button', { name: 'Next match' })).toBeDisabled();
  expect(highlighted('vorn-find-active')).toEqual([]);
});

test('the current match stays the same when its text is drawn anew', async () => {
  // The version is part of each key, so a click replaces all three paragraphs and the old ranges
  // point into nodes that have left the page.
  function Rows() {
    const [version, setVersion] = useState(0);
    return (
      <>
        {['one', 'two', 'three'].map((name) => (
          <p key={`${name}${version}`}>row {name}</p>
        ))}
        <Button onClick={() => setVersion(version + 1)}>Draw anew</Button>
      </>
    );
  }
  await render(
    <FindScope qaPrefix="chat">
      <Rows />
    </FindScope>,
  );
  page.getByRole('button', { name: 'Draw anew' }).element().focus();
  await pressFind();
  await field.fill('row');
  await expect.element(status).toHaveTextContent('Match 1 of 3');
  await userEvent.keyboard('{Enter}');
  await expect.element(status).toHaveTextContent('Match 2 of 3');
  // The counter reads "Match 2 of 3" before and after the redraw, so it can't tell whether a new
  // search has run. Another range object in the highlight can.
  const before = [...(CSS.highlights.get('vorn-find-active') ?? [])][0];
  await page.getByRole('button', { name: 'Draw anew' }).click();
  await expect.poll(() => [...(CSS.highlights.get('vorn-find-active') ?? [])][0]).not.toBe(before);
  await expect.element(status).toHaveTextContent('Match 2 of 3');
});

test('the current match stays the same when its text is drawn anew while more comes before it', async () => {
  // Counts down, so new rows come first: 3 2 1 becomes 5 4 3 2 1. Only row 2, the current match,
  // changes its key and is replaced; it moves from place 2 of 3 to place 4 of 5.
  function Rows() {
    const [count, setCount] = useState(3);
    const rows = Array.from({ length: count }, (_, index) => count - index);
    return (
      <>
        {rows.map((row) => (
          <p key={row === 2 ? `${row} of ${count}` : row}>row {row}</p>
        ))}
        <Button onClick={() => setCount(count + 2)}>Load</Button>
      </>
    );
  }
  await render(
    <FindScope qaPrefix="chat">
      <Rows />
    </FindScope>,
  );
  page.getByRole('button', { name: 'Load' }).element().focus();
  await pressFind();
  await field.fill('row');
  await expect.element(status).toHaveTextContent('Match 1 of 3');
  await userEvent.keyboard('{Enter}');
  await expect.element(status).toHaveTextContent('Match 2 of 3');
  await page.getByRole('button', { name: 'Load' }).click();
  await expect.element(status).toHaveTextContent('Match 4 of 5');
});

test('the current match stays the same when all messages are drawn anew, while the words of earlier ones come', async () => {
  // The first message starts without words and the other three hold "word" twice each, which makes
  // 6. After a load it has its two as well, so the first word of "two" moves from place 1 to place
  // 3 of 8.
  function Messages() {
    const [version, setVersion] = useState(0);
    return (
      <>
        {['one', 'two', 'three', 'four'].map((name, index) => (
          <p key={`${name}${version}`} data-message-id={name}>
            {(version > 0 || index > 0) && `word ${name}, and another word`}
          </p>
        ))}
        <Button onClick={() => setVersion(version + 1)}>Load</Button>
      </>
    );
  }
  await render(
    <FindScope qaPrefix="chat">
      <Messages />
    </FindScope>,
  );
  page.getByRole('button', { name: 'Load' }).element().focus();
  await pressFind();
  await field.fill('word');
  await expect.element(status).toHaveTextContent('Match 1 of 6');
  await page.getByRole('button', { name: 'Load' }).click();
  await expect.element(status).toHaveTextContent('Match 3 of 8');
  // Goes on to place 5, the first word of "three".
  for (const place of [4, 5]) {
    await page.getByRole('button', { name: 'Next match' }).click();
    await expect.element(status).toHaveTextContent(`Match ${place} of 8`);
  }
  // The place must outlast another redraw and a new query: the first "another" behind the first
  // word of "three" is in the same message, the third of 4.
  await page.getByRole('button', { name: 'Load' }).click();
  await field.fill('another');
  await expect.element(status).toHaveTextContent('Match 3 of 4');
});

// Of four matches the first is current and the last two are distant, which leaves one to paint.
// Going back from the first wraps to a distant one, and as the current match that is painted.
test('words that stand for distant content are counted and gone to, and not painted where nobody sees them', async () => {
  await render(
    <FindScope qaPrefix="chat">
      <p>word</p>
      <p>word</p>
      <p data-find-distant="">word and word</p>
    </FindScope>,
  );
  await pressFind();
  await field.fill('word');
  await expect.element(status).toHaveTextContent('Match 1 of 4');
  expect(highlighted('vorn-find')).toEqual(['word']);
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(status).toHaveTextContent('Match 4 of 4');
  expect(highlighted('vorn-find-active')).toEqual(['word']);
});

test('the bar covers no word that it has gone to', async () => {
  await render(
    <FindScope qaPrefix="chat" style={{ width: 300 }}>
      <div style={{ height: 200, overflowY: 'auto' }}>
        <h1>needle</h1>
        <p>thread</p>
        <div style={{ height: 1000 }} />
      </div>
    </FindScope>,
  );
  await pressFind();
  const bar = document.querySelector('search')!;
  // makeWay puts the bar 8 pixels below a word that it covers, where it might cover the next one;
  // so the second word is looked for while the bar may still be moved.
  for (const word of ['needle', 'thread']) {
    await field.fill(word);
    await expect.poll(() => highlighted('vorn-find-active')).toEqual([word]);
    const found = liveRange([...CSS.highlights.get('vorn-find-active')!][0]!).getBoundingClientRect();
    const { top, bottom } = bar.getBoundingClientRect();
    expect(top >= found.bottom || bottom <= found.top).toBe(true);
  }
});

test('what is found stays in view when more is laid out above it', async () => {
  // The first scroll makes the box above the word grow from 1000 to 3000 pixels. With
  // overflowAnchor off the browser doesn't make up for that, so the find code has to scroll again.
  const { container } = await render(
    <FindScope qaPrefix="chat">
      <div
        data-testid="view"
        style={{ height: 200, overflowY: 'auto', overflowAnchor: 'none' }}
        onScroll={({ currentTarget }) => currentTarget.firstElementChild?.setAttribute('style', 'height: 3000px')}
      >
        <div style={{ height: 1000 }} />
        <p>needle</p>
        <div style={{ height: 1000 }} />
      </div>
    </FindScope>,
  );
  await pressFind();
  await field.fill('needle');
  const needle = container.querySelector('p')!;
  // Waits until the box has grown; before that the word would be in view without any correction.
  await expect.poll(() => needle.offsetTop).toBeGreaterThan(2900);
  const view = page.getByTestId('view').element().getBoundingClientRect();
  await expect.poll(() => needle.getBoundingClientRect().top).toBeLessThan(view.bottom);
});

test('words are looked for at once, however much content comes in meanwhile', async () => {
  // Only these are faked, so changes of the document are still reported in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const root = document.body.appendChild(document.createElement('div'));
  const find = new FindInPane();
  find.searchIn(() => root);
  find.openBar();
  find.setQuery('word');
  try {
    // Content comes every 30 ms. A search that waited for a pause would be put off each time and
    // have found nothing by the end.
    for (let count = 1; count <= 4; count++) {
      root.append(Object.assign(document.createElement('p'), { textContent: 'word' }));
      await vi.advanceTimersByTimeAsync(30);
    }
    expect(find.state.matches.length).toBeGreaterThan(0);
  } finally {
    find.closeBar();
    root.remove();
    vi.useRealTimers();
  }
});

test('the current match stays the same when others are drawn anew during a search', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const root = document.body.appendChild(document.createElement('div'));
  root.innerHTML = '<p>word</p>'.repeat(5);
  const find = new FindInPane();
  find.searchIn(() => root);
  find.openBar();
  find.setQuery('word');
  try {
    await vi.advanceTimersByTimeAsync(1000);
    // Back from the first match wraps to the last, index 4.
    find.prev();
    expect(find.state.activeIndex).toBe(4);
    root.append('more');
    // Changes are reported with a delay, so wait until this one has set its timer. Running that
    // timer starts the search, and the rows are replaced in the middle of it.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
    await vi.advanceTimersToNextTimerAsync();
    // Replaces the second to fourth rows. The fifth, with the current match, stays, and "more"
    // adds no match, so the index must still be 4.
    for (const row of [...root.children].slice(1, 4)) row.replaceWith(row.cloneNode(true));
    await vi.advanceTimersByTimeAsync(1000);
    expect(find.state.activeIndex).toBe(4);
  } finally {
    find.closeBar();
    root.remove();
    vi.useRealTimers();
  }
});

test('Escape closes the bar and nothing around it', async () => {
  const onKeyDown = vi.fn();
  await render(
    <div onKeyDown={onKeyDown}>
      <FindScope qaPrefix="file">
        <Button>Text</Button>
      </FindScope>
    </div>,
  );
  const inside = page.getByRole('button', { name: 'Text' });
  inside.element().focus();
  await pressFind();
  await expect.element(field).toHaveFocus();
  // Keys pressed to open the bar may have reached the outer handler; only Escape counts here.
  onKeyDown.mockClear();
  await userEvent.keyboard('{Escape}');
  await expect.element(field).not.toBeInTheDocument();
  await expect.element(inside).toHaveFocus();
  expect(onKeyDown).not.toHaveBeenCalled();
});

test('the shortcut means the pane with the focus, else the active one, and one bar is open at a time', async () => {
  // React leaves the attribute out for undefined but writes "false" for false, and
  // resolveFindScope tells these apart: with the attribute anywhere it looks for the active pane,
  // without it only a single scope will do.
  const pane = (name: string, active?: boolean) => (
    <div key={name} data-pane-active={active}>
      <FindScope qaPrefix={name} placeholder={`Find in ${name}`}>
        <Button>{name}</Button>
      </FindScope>
    </div>
  );
  const view = await render([pane('left'), pane('right')]);
  const bars = () => [...document.querySelectorAll('search input')].map((input) => input.getAttribute('aria-label'));
  // Two scopes, none focused and none marked active: the shortcut has no target.
  await pressFind();
  expect(bars()).toEqual([]);

  await view.rerender([pane('left', false), pane('right', true)]);
  await pressFind();
  expect(bars()).toEqual(['Find in right']);
  // The focus outranks the active pane, and the bar on the right has to close.
  page.getByRole('button', { name: 'left' }).element().focus();
  await pressFind();
  await expect.poll(bars).toEqual(['Find in left']);
});
