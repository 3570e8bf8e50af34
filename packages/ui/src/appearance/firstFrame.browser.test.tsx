/*
 * Checks the picture of the last window that stands over a starting page until the real one can be
 * used. Most tests leave a window, open a page and then fill its root by hand, as the interface
 * would while it loads. What is typed meanwhile goes two ways: words for the field come back from
 * takeFirstWords, and keys that have to wait come from takeTypedEarly. The frame, the words and
 * the build in the address outlive a single page, so each test ends by clearing them.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { typeWords } from '../keyboard/typeKeys';
import { forgetFirstFrame, rememberFirstFrame } from './firstFrame';
import { showFirstFrame } from './showFirstFrame';
import { takeFirstWords, takeTypedEarly, typedEarlyScript } from './typedEarly';

const frameOfPage = () => document.getElementById('first-frame');

/** A page as it is before the interface has loaded. */
function openPage(): HTMLElement {
  document.body.innerHTML = '<div id="root"></div>';
  showFirstFrame();
  return document.getElementById('root')!;
}

// The frame belongs to a build, which is read from the address; without this part no frame is
// shown.
beforeEach(() => history.replaceState(null, '', '?build=1'));

afterEach(() => {
  vi.useRealTimers();
  forgetFirstFrame();
  document.body.innerHTML = '';
  history.replaceState(null, '', location.pathname);
});

/** A frame with a page in it; without one it shows something else there. */
function frameWith(page?: string): [frame: HTMLElement, page: Element | undefined] {
  const frame = document.createElement('div');
  frame.innerHTML = `<nav data-active="true"><button>Sessions</button></nav><main>${page ?? 'A chat'}</main>`;
  return [frame, page === undefined ? undefined : (frame.querySelector('main')?.firstElementChild ?? undefined)];
}

function leaveWindow(page?: string): void {
  const [frame, startPage] = frameWith(page);
  // The predicate names the part whose content is not kept: 'A chat' appears in no later picture.
  // The start page is handed over separately and may be undefined.
  rememberFirstFrame(frame, (part) => part.matches('main'), startPage);
}

test('the next start shows the frame and the first page in it, until all of both can be used', async () => {
  leaveWindow('<p>What next?<i contenteditable></i></p>');
  // Left while a chat is open, the window begins with the same page.
  leaveWindow();
  const root = openPage();
  expect(frameOfPage()?.textContent).toBe('SessionsWhat next?');
  expect(frameOfPage()?.inert).toBe(true);
  // The picture must not pass for the real page, so marks of state and editable fields are taken
  // out of it.
  expect(frameOfPage()?.querySelector('[data-active], [contenteditable]')).toBeNull();

  // First the button from the picture is missing, then it is there but another part is still
  // awaited. Neither is enough for the frame to go.
  for (const early of ['<p>Loading</p>', '<button>Sessions</button><p data-awaited></p>']) {
    root.innerHTML = early;
    // The frame notices changes to the page in a microtask, so one turn is enough.
    await Promise.resolve();
    expect(frameOfPage()).not.toBeNull();
  }
  // Taking the attribute away is enough; no element has to be added or removed.
  root.querySelector('p')?.removeAttribute('data-awaited');
  await Promise.resolve();
  expect(frameOfPage()).toBeNull();
});

test('a page that is loaded anew does not begin with the first one: it comes back to what it showed', () => {
  leaveWindow('<p>What next?</p>');
  // Just the next call reports a reload; later ones reach the real method again.
  vi.spyOn(performance, 'getEntriesByType').mockReturnValueOnce([{ type: 'reload' } as PerformanceNavigationTiming]);
  openPage();
  expect(frameOfPage()?.textContent).toBe('Sessions');
});

test('words written in the first picture are handed over with their caret, and from Enter on the keys wait', async () => {
  leaveWindow('<p><i contenteditable="true"></i></p>');
  // The script runs as it is appended, before the picture exists, and so catches 'on'. Opening the
  // page removes the element but not what it has set up.
  document.body.append(Object.assign(document.createElement('script'), { textContent: typedEarlyScript }));
  await userEvent.keyboard('on');
  const root = openPage();
  // Shift and Enter break the line, while Enter alone ends the writing. Backspace makes 'twoo'
  // into 'two', and the arrow puts the caret before its last letter.
  await userEvent.keyboard('e{Shift>}{Enter}{/Shift}twoo{Backspace}{ArrowLeft}{Enter}next');
  expect(frameOfPage()?.innerText).toContain('one\ntwo');

  root.innerHTML = '<button>Sessions</button><textarea></textarea>';
  await Promise.resolve();
  expect(frameOfPage()).toBeNull();
  const field = root.querySelector('textarea')!;
  field.focus();
  await typeWords(takeFirstWords()!);
  // The caret stands after 'one', the line break and 'tw': 3 + 1 + 2 = 6.
  expect([field.value, field.selectionStart]).toEqual(['one\ntwo', 6]);
  expect(takeTypedEarly().map(({ key }) => key)).toEqual(['Enter', 'n', 'e', 'x', 't']);
  // Taking the words empties the store, so they cannot be written twice.
  expect(takeFirstWords()).toBeUndefined();
});

test('a chord in the first picture waits with the keys after it, unless it is one of writing', async () => {
  leaveWindow('<p><i contenteditable="true"></i></p>');
  const root = openPage();
  // Control and A selects what is written, so 'two' replaces 'one'. Control and K does not belong
  // to writing: it waits, and the letters after it wait too instead of landing in the field.
  await userEvent.keyboard('one{Control>}a{/Control}two{Control>}k{/Control}next{Control>}{Enter}{/Control}');
  root.innerHTML = '<button>Sessions</button>';
  await Promise.resolve();
  expect(takeFirstWords()?.before).toBe('two');
  expect(takeTypedEarly().map(({ key }) => key)).toEqual(['k', 'n', 'e', 'x', 't', 'Enter']);
});

test('a click beside the field leaves the keyboard there, and what takes it is seen', async () => {
  // However long the keys take, the second for which the last parts are waited for does not pass.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  leaveWindow('<p><i contenteditable="true"></i></p>');
  const root = openPage();
  // The awaited heading keeps the frame standing although the button is already there.
  root.innerHTML = '<h1 data-awaited>Recent</h1><button>Sessions</button>';
  // Whoever hears the window does not find everything twice.
  expect(page.getByRole('heading').elements()).toEqual([]);
  await userEvent.keyboard('one ');
  await userEvent.click(root.querySelector('h1')!);
  await userEvent.keyboard('two');
  expect(frameOfPage()?.textContent).toContain('one two');
  // Focus that moves into the real page ends the picture at once, even with a part still awaited.
  root.querySelector('button')?.focus();
  expect(frameOfPage()).toBeNull();
  expect(page.getByRole('heading').elements()).toHaveLength(1);
  expect(takeFirstWords()?.before).toBe('one two');
});

test('words that nobody took before the window was left are there at the next start, and once', async () => {
  leaveWindow('<p><i contenteditable="true"></i></p>');
  // Nobody takes the words between the two starts, so the second one begins with those of the
  // first and adds to them.
  for (const keys of ['one{Shift>}{Enter}{/Shift}two', ' three']) {
    const root = openPage();
    await userEvent.keyboard(keys);
    root.innerHTML = '<button>Sessions</button>';
    await Promise.resolve();
  }
  expect(takeFirstWords()?.before).toBe('one\ntwo three');
  openPage();
  expect(frameOfPage()?.textContent).not.toContain('one');
});

// Without a start page the wait is a second, or as long as the start has taken if that is more:
// 300 gives 1000, 2500 gives 2500. With one, a key ends it, but not before a second: pressed at
// 500 gives 1000, at 2000 gives 2000. With no key it ends after 5000.
test('whoever uses the window, or sees nothing in it, waits a second or as long again for its last parts, and nobody for ever', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const age = vi.spyOn(performance, 'now');
  onTestFinished(() => age.mockRestore());
  const press = () => dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  for (const [page, beganAt, pressedAt, shownAt] of [
    [undefined, 300, 9000, 1000],
    // The machine is busy.
    [undefined, 2500, 9000, 2500],
    ['<p>What next?</p>', 2500, 500, 1000],
    ['<p>What next?</p>', 300, 2000, 2000],
    ['<p>What next?</p>', 300, 9000, 5000],
  ] as const) {
    // Has to be set before the page opens, since it stands for how long the start has taken.
    age.mockReturnValue(beganAt);
    leaveWindow(page);
    openPage().innerHTML = '<button>Sessions</button><p data-awaited></p>';
    await Promise.resolve();
    setTimeout(press, pressedAt);
    // One millisecond short of the expected time the frame must still be there, which pins the
    // moment exactly.
    vi.advanceTimersByTime(shownAt - 1);
    expect(frameOfPage()).not.toBeNull();
    vi.advanceTimersByTime(1);
    expect(frameOfPage()).toBeNull();
    // A key planned for 9000 is still waiting here and would otherwise fall into the next case.
    vi.clearAllTimers();
  }
});

test.each([
  [
    'another build',
    () => {
      leaveWindow('<p>What next?</p>');
      // The picture was kept under build 1, so a start of build 2 must not show it.
      history.replaceState(null, '', '?build=2');
    },
  ],
  ['a window that never showed its first page', () => leaveWindow()],
])('%s shows nothing before all of it can be used', async (_, prepare) => {
  prepare();
  const root = openPage();
  root.innerHTML = '<button>Sessions</button><p data-awaited></p>';
  await Promise.resolve();
  // The frame is there but empty: it covers the unfinished page without showing an old picture.
  expect(frameOfPage()?.textContent).toBe('');
  root.querySelector('p')?.remove();
  await Promise.resolve();
  expect(frameOfPage()).toBeNull();
});

test('other windows have no such frame', () => {
  leaveWindow('<p>What next?</p>');
  history.replaceState(null, '', location.pathname);
  openPage();
  // Unlike the empty frame above, here there is no element at all.
  expect(frameOfPage()).toBeNull();
});
