import { Later } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';

test('what is drawn later also comes while other things change all the time', async () => {
  let beginnings = 0;
  function Slow({ isFirst }: { isFirst: boolean }) {
    if (isFirst) beginnings++;
    const end = performance.now() + 10;
    while (performance.now() < end);
    return null;
  }
  const much = Array.from({ length: 10 }, (_, index) => <Slow key={index} isFirst={index === 0} />);
  function Page() {
    const [words, setWords] = useState(0);
    useEffect(() => {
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
  expect(beginnings).toBeLessThan(40);
});
