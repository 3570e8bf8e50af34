/*
 * Checks in a real browser that `Later` finishes drawing under steady updates, that `betweenSteps`
 * holds updates back until a step is done, and that little content can skip the step of its own.
 * The first two tests share `createMuch`, whose count of beginnings shows how often React started
 * the slow part over.
 */
import { betweenSteps, Later } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';

/** Takes as long as a chat. Says how often it was begun. */
function createMuch() {
  // A plain variable, not state, so that passes which React throws away are counted too.
  let beginnings = 0;
  function Slow({ isFirst }: { isFirst: boolean }) {
    if (isFirst) beginnings++;
    // Blocks for 10 ms while rendering. Ten of these take at least 100 ms, so a timer of 20 ms
    // falls due in the middle of the pass.
    const end = performance.now() + 10;
    while (performance.now() < end);
    return null;
  }
  const much = Array.from({ length: 10 }, (_, index) => <Slow key={index} isFirst={index === 0} />);
  return { much, countBeginnings: () => beginnings };
}

test('what is drawn later also comes while other things change all the time', async () => {
  const { much, countBeginnings } = createMuch();
  function Page() {
    const [words, setWords] = useState(0);
    useEffect(() => {
      // `flushSync` draws at once and so interrupts the step. `Later` waits 250 ms, about a dozen
      // such ticks, before it draws all at once, which stays well below 40.
      const timer = setInterval(() => flushSync(() => setWords((count) => count + 1)), 20);
      return () => clearInterval(timer);
    }, []);
    return (
      <>
        <p>{words}</p>
        {words > 0 && (
          <Later>
            {much}
            <p>All is there</p>
          </Later>
        )}
      </>
    );
  }
  const screen = await render(<Page />);
  await expect.element(screen.getByText('All is there')).toBeVisible();
  // By itself React begins anew with each change, for five seconds.
  expect(countBeginnings()).toBeLessThan(40);
});

test('what can wait is drawn after a step, which is not begun anew for it', async () => {
  // `Page` passes the same elements each time, so React skips them once they are drawn and later
  // answers do not raise the count.
  const { much, countBeginnings } = createMuch();
  function Page() {
    const [answers, setAnswers] = useState(0);
    useEffect(() => {
      const timer = setInterval(() => betweenSteps(() => flushSync(() => setAnswers((count) => count + 1))), 20);
      return () => clearInterval(timer);
    }, []);
    return (
      <>
        <p>{answers > 0 && 'Answered'}</p>
        <Later>
          {much}
          <p>All is there</p>
        </Later>
      </>
    );
  }
  const screen = await render(<Page />);
  await expect.element(screen.getByText('All is there')).toBeVisible();
  expect(countBeginnings()).toBe(1);
  // The updates were only held back, not lost: they arrive after the step.
  await expect.element(screen.getByText('Answered')).toBeVisible();
});

test('what turns out to be little is drawn with what stands around it', async () => {
  // Taken from inside `Page` on each render, so that the test can change its state from outside.
  let tell = (_isLittle: boolean) => {};
  function Page() {
    const [isLittle, setLittle] = useState(false);
    tell = setLittle;
    return (
      <Later isReady={isLittle} isAtOnce={isLittle}>
        A prompt
      </Later>
    );
  }
  const { container } = await render(<Page />);
  // Nothing is awaited between this and the check, so a step of its own would still leave the
  // place empty.
  flushSync(() => tell(true));
  expect(container.textContent).toBe('A prompt');
});
