import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { once } from 'node:events';
import { afterEach, expect, it } from 'vitest';
import { type RunningProgram, runProgram } from '../support/runProgram';

const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-words-'));
afterEach(() => rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 }));

const start = () => runProgram({ dataFolder, environment: { VORN_SKIP_ONBOARDING: '1' } });
const composer = ({ page }: RunningProgram) => page.getByRole('textbox', { name: 'Message input' });

async function write(program: RunningProgram, text: string): Promise<void> {
  await composer(program).click();
  await program.page.keyboard.type(text);
}

async function kill({ process, browser }: RunningProgram): Promise<void> {
  const ended = once(process, 'exit');
  process.kill('SIGKILL');
  await ended;
  await browser.close();
}

it('has every word again that was typed or queued when it was killed', async () => {
  const first = await start();
  await write(first, '!slow');
  await first.page.keyboard.press('Enter');
  const stop = first.page.getByRole('button', { name: 'Stop generating' });
  await stop.waitFor();
  await write(first, 'queued');
  await first.page.keyboard.press('Enter');
  await first.page.getByText('1 queued').waitFor();
  await write(first, 'half a thought');
  await expect.poll(() => composer(first).innerText()).toBe('half a thought');
  await expect.poll(() => readFileSync(join(dataFolder, 'plugins/vorn.chat/drafts.json'), 'utf8')).toContain('thought');
  await kill(first);

  const second = await start();
  try {
    await second.page.getByText('!slow').first().click();
    await expect.poll(() => composer(second).innerText(), { timeout: 10_000 }).toBe('half a thought');
    await second.page.getByText('1 queued · Paused').waitFor();
  } finally {
    await second.stop();
  }
}, 60_000);
