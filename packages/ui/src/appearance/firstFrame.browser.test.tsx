import { afterEach, expect, test } from 'vitest';
import { firstFrameScript, forgetFirstFrame, rememberFirstFrame, whenFirstFrameIsDrawn } from './firstFrame';

const frameOfPage = () => document.getElementById('first-frame');

/** A page as it is before the interface has loaded. */
function openPage(): HTMLElement {
  document.body.innerHTML = '<div id="root"></div>';
  const script = document.createElement('script');
  script.textContent = firstFrameScript;
  document.body.append(script);
  return document.getElementById('root')!;
}

afterEach(() => {
  forgetFirstFrame();
  document.body.innerHTML = '';
  history.replaceState(null, '', location.pathname);
});

test('the next start shows the frame, without the page in it, until there is something to use', async () => {
  const frame = document.createElement('div');
  frame.innerHTML = '<nav data-active="true"><button>Sessions</button></nav><main>Words</main>';
  rememberFirstFrame(frame, (part) => part.matches('main'));
  const root = openPage();
  await whenFirstFrameIsDrawn();
  expect(frameOfPage()?.textContent).toBe('Sessions');
  expect(frameOfPage()?.inert).toBe(true);
  expect(frameOfPage()?.querySelector('[data-active]')).toBeNull();

  root.innerHTML = '<p>Loading</p>';
  await Promise.resolve();
  expect(frameOfPage()).not.toBeNull();
  root.innerHTML = '<button>Sessions</button>';
  await Promise.resolve();
  expect(frameOfPage()).toBeNull();
});

test('another build and other windows begin empty', () => {
  rememberFirstFrame(document.createElement('nav'), () => false);
  history.replaceState(null, '', '?build=2');
  openPage();
  expect(frameOfPage()).toBeNull();
});
