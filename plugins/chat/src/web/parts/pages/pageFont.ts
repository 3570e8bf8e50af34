import interUrl from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url';
import { readImageFile } from '../media/prepareViewerItems';

let fontFace: Promise<string> | undefined;

async function loadFontFace(): Promise<string> {
  const data = await readImageFile(await (await fetch(interUrl)).blob());
  return `@font-face{font-family:"Inter Variable";font-weight:100 900;src:url(${data}) format("woff2")}`;
}

/** The interface's own font for pages, which can load nothing from the program. Empty when it cannot be had. */
export const pageFontFace = (): Promise<string> => (fontFace ??= loadFontFace().catch(() => ''));
