import type { Page } from 'playwright-core';

/** Loads a window's page anew and loses its first question to the main process on the way. */
export async function reloadUnanswered(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const send = WebSocket.prototype.send;
    WebSocket.prototype.send = function (message) {
      const isQuestion = typeof message === 'string' && message.includes('kernel:hydrate');
      if (isQuestion && sessionStorage.losesQuestion) sessionStorage.removeItem('losesQuestion');
      else send.call(this, message);
    };
  });
  await page.evaluate(() => {
    sessionStorage.losesQuestion = 'yes';
    location.reload();
  });
  await page.waitForFunction(() => !sessionStorage.losesQuestion);
}
