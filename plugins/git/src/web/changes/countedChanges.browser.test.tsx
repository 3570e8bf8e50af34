/*
 * Checks in a real browser that a Changes view publishes its stats under its folder only while it
 * is in view. A small component joins a VisibilityTracker to usePublishedCount, and rerenders hide
 * and show it.
 */
import { useEffect, useRef, useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { countedChanges, usePublishedCount } from './countedChanges';
import { VisibilityTracker } from './refresh/VisibilityTracker';

test('changes that lie behind an enlarged pane, and stay as they are, do not count for the title bar', async () => {
  const stats = { fileCount: 1, addedLines: 2, deletedLines: 3 };
  const Changes = ({ hidden }: { hidden: boolean }) => {
    const root = useRef<HTMLDivElement>(null);
    const [visibility] = useState(() => new VisibilityTracker());
    useEffect(() => visibility.attach(root.current!), [visibility]);
    usePublishedCount('/w', stats, visibility);
    return (
      <div hidden={hidden}>
        <div ref={root}>Changes</div>
      </div>
    );
  };
  const view = await render(<Changes hidden={false} />);
  expect(countedChanges.get()).toEqual({ '/w': stats });
  // The hidden attribute sits on the parent of the tracked element. The tracker has to notice the
  // change by itself, so the assertions poll.
  await view.rerender(<Changes hidden />);
  await expect.poll(countedChanges.get).toEqual({});
  await view.rerender(<Changes hidden={false} />);
  await expect.poll(countedChanges.get).toEqual({ '/w': stats });
});
