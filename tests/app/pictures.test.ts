/*
 * Has a chat show an SVG from the workspace, writes that file again with another width, and
 * expects the picture to follow while the page stays open.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { callMain, runProgram } from '../support/runProgram';

it('a picture of the workspace that a chat shows is shown anew when it is drawn anew', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  try {
    const { page, dataFolder } = program;
    const folder = join(dataFolder, 'project');
    mkdirSync(folder);
    // The width tells the versions apart: the picture's natural width is 40 for the first drawing
    // and 60 for the second.
    const draw = (width: number) =>
      writeFileSync(
        join(folder, 'chart.svg'),
        `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="40"><rect width="9" height="9"/></svg>`,
      );
    draw(40);
    const folders = [{ path: folder, isPrimary: true }];
    await callMain(page, 'vorn.work-sessions/workspaces', 'create', { name: 'Project', folders });
    await page.getByText('Select workspace').click();
    await page.getByRole('option', { name: 'Project' }).click();
    await page.getByRole('textbox', { name: 'Message input' }).click();
    await page.keyboard.type('!say ![chart](chart.svg)');
    await page.keyboard.press('Enter');
    const width = () => page.getByAltText('chart').evaluate((image: HTMLImageElement) => image.naturalWidth);
    await expect.poll(width).toBe(40);
    // What is drawn before the folder is watched nobody hears of.
    const widthWhenDrawn = () => {
      draw(60);
      return width();
    };
    // A round may still measure 40, as it reads the width right after writing. The next one writes
    // again, so a change that came too early to be noticed is followed by another.
    await expect.poll(widthWhenDrawn).toBe(60);
  } finally {
    await program.stop();
  }
});
