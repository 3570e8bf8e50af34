// The notices that a packaged program shows in its settings: of the packages that were bundled, and Chromium's own.
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { readText } from '../lib.mjs';

const LICENSE_FILE = /^(licen[cs]e|copying|notice)/i;
const LINE = '-'.repeat(80);

/** What others have made and `three` brings along, without a package of its own. */
const NOTICES_WITHIN_THREE = [
  `Basis Universal transcoder
https://github.com/BinomialLLC/basis_universal

License: Apache-2.0
Binomial LLC`,
  `fflate
https://github.com/101arrowz/fflate

License: MIT
Arjun Barrett`,
  `Linearly transformed cosines: the tables for panels of light
https://github.com/selfshadow/ltc_code

"Real-Time Polygonal-Light Shading with Linearly Transformed Cosines"
by Eric Heitz, Jonathan Dupuy, Stephen Hill and David Neubelt`,
];

/** What a package says of its terms: its own files, else the name of its licence. */
function packageNotice(folder) {
  const { name, version, license, licenses, author, homepage } = JSON.parse(readText(join(folder, 'package.json')));
  const texts = readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile() && LICENSE_FILE.test(entry.name))
    .map((entry) => readText(join(folder, entry.name)).trim());
  const holder = typeof author === 'object' ? author?.name : author;
  const terms =
    texts.length > 0
      ? texts
      : [`License: ${license?.type ?? license ?? licenses?.map(({ type }) => type).join(', ')}`, holder];
  return [`${name} ${version}`, homepage, '', ...terms].filter((line) => line !== undefined).join('\n');
}

/** `folders` are those of the packages, relative to the project's. */
export function writeThirdPartyNotices(file, folders) {
  const notices = [...new Set(folders.map(packageNotice)), ...NOTICES_WITHIN_THREE].toSorted((one, other) =>
    one.localeCompare(other),
  );
  writeFileSync(file, `${notices.join(`\n\n${LINE}\n\n`)}\n`);
}

/** Chromium tells them on a page of its own, without whose style sheet every text is open. */
export async function writeChromiumNotices(file) {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM_PATH,
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const page = await browser.newPage();
    await page.goto('chrome://credits');
    await page.locator('.license').first().waitFor({ state: 'attached' });
    await page.evaluate(() => {
      for (const element of document.querySelectorAll('link, script, label')) element.remove();
    });
    writeFileSync(file, await page.content());
  } finally {
    await browser.close();
  }
}
