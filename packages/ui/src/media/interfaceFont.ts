import interUrl from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url';

let rule: Promise<string> | undefined;

async function loadRule(): Promise<string> {
  const file = await (await fetch(interUrl)).blob();
  const data = await new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result);
    reader.onerror = () => reject(reader.error ?? new Error('Could not read the font.'));
    reader.readAsDataURL(file);
  });
  return `@font-face{font-family:"Inter Variable";font-weight:100 900;src:url(${String(data)}) format("woff2")}`;
}

/**
 * The interface's font as a rule that holds all of it, for pages and pictures that can load nothing from the program.
 * Empty when the font cannot be had: they then use another one.
 */
export const interfaceFontRule = (): Promise<string> => (rule ??= loadRule().catch(() => ''));
