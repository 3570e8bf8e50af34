import type { Page } from 'playwright-core';

/** Loads a window's page anew and loses its first question to the main process on the way. */
export async function reloadUnanswered(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const send = WebSocket.prototype.send;
    WebSocket.prototype.send = function (message) {
      const isQuestion = typeof message === 'string' && message.includes('kernel:hydrate');
      if (!isQuestion || !sessionStorage.isUnheard) send.call(this, message);
    };
  });
  await page.evaluate(() => {
    sessionStorage.isUnheard = 'yes';
    location.reload();
  });
  await page.waitForFunction(
    () => document.readyState === 'complete' && document.getElementById('root')?.innerHTML === '',
  );
  // The page after this one is answered.
  await page.evaluate(() => sessionStorage.removeItem('isUnheard'));
}
