/*
 * Runs the README's TypeScript examples as tests, so that its lines cannot go stale unnoticed.
 * Each example is compiled into a module of its own, run on a fresh canvas, and judged by how many
 * colours its picture has and by the absence of warnings. Pictures that the README refers to are
 * written on the way if their files do not exist.
 */
import { expect, it, vi } from 'vitest';
import { commands } from 'vitest/browser';
import readme from '../README.md?raw';
import * as library from '.';

const PICTURE = { width: 640, samples: 16, type: 'image/webp', quality: 0.85 };
const FIRST_VIEW = "const view = new View({ canvas, orbit: true, background: '#14161c' });";

/** Its lines, with the view that most take for granted, as a function that answers this view. */
async function compile(lines: string): Promise<(canvas: HTMLCanvasElement, tovrel: unknown) => Promise<library.View>> {
  // A module made from a blob cannot resolve the package's name, so imports are dropped and the
  // exports arrive as parameters under the same names.
  const code = lines.replaceAll(/^import .*$/gm, '');
  const start = code.includes(FIRST_VIEW) ? '' : FIRST_VIEW;
  const names = Object.keys(library).join(', ');
  const module = `export default async (canvas, { ${names} }) => { ${start}\n${code}\nreturn view; }`;
  const address = URL.createObjectURL(new Blob([module], { type: 'text/javascript' }));
  return ((await import(/* @vite-ignore */ address)) as { default: Awaited<ReturnType<typeof compile>> }).default;
}

/** How many colours a small copy of a picture has. */
async function countColors(file: Blob): Promise<number> {
  const copy = new OffscreenCanvas(320, 180).getContext('2d')!;
  copy.drawImage(await createImageBitmap(file), 0, 0, 320, 180);
  // Four bytes of a pixel are read as one number, so the set holds one entry for each distinct
  // colour.
  return new Set(new Uint32Array(copy.getImageData(0, 0, 320, 180).data.buffer)).size;
}

async function makeWhereMissing(picture: string, view: library.View): Promise<void> {
  const path = `packages/tovrel/${picture}`;
  const known = await commands.readFile(path, 'base64').catch(() => null);
  // An existing file is never overwritten; to renew a picture, delete it first.
  if (known !== null) return;
  const bytes = new Uint8Array(await (await view.toImage(PICTURE)).arrayBuffer());
  await commands.writeFile(path, btoa(String.fromCharCode(...bytes)), 'base64');
}

/**
 * Takes the first `ts` block under each second-level heading, without running on into the next
 * heading's part, and the image if one follows directly after a blank line. Headings without such
 * a block make no test.
 */
const examples = [...readme.matchAll(/^## (.*?)\n(?:(?!^## ).)*?```ts\n(.*?)```(?:\n\n!\[.*?\]\((.*?)\))?/gms)];

it.each(examples.map(([, title, lines, picture]) => [title!, lines!, picture] as const))(
  'the lines of "%s" run as they stand',
  async (_title, lines, picture) => {
    // The spy is set before the example is compiled, so warnings from building the view count as
    // well.
    const warn = vi.spyOn(console, 'warn');
    const canvas = document.createElement('canvas');
    canvas.style.cssText = 'position: fixed; left: 0; top: 0; width: 640px; height: 360px;';
    document.body.append(canvas);
    const names = document.createElement('style');
    names.textContent = '.town-name { color: white; font: 600 15px sans-serif; text-shadow: 0 0 4px black; }';
    document.head.append(names);
    const view = await (await compile(lines))(canvas, library);
    // An empty view has one colour, and a single cube some hundred, however far it has turned.
    expect(await countColors(await view.toImage())).toBeGreaterThan(20);
    if (picture) await makeWhereMissing(picture, view);
    view.dispose();
    canvas.remove();
    names.remove();
    expect(warn).not.toHaveBeenCalled();
    warn.mockRestore();
  },
);
