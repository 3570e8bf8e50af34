const MAPPED_ADDRESS = /^::ffff:([0-9a-f]{1,4}):([0-9a-f]{1,4})$/;

/** Whether an address leads to this computer itself, in any of the ways to write that. */
export function isLoopbackUrl(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const host = new URL(text).hostname
    .toLowerCase()
    .replace(/^\[(.*)\]$/, '$1')
    .replace(/\.$/, '');
  const [, high, low] = MAPPED_ADDRESS.exec(host) ?? [];
  const name = high && low ? dotted(Number.parseInt(high, 16), Number.parseInt(low, 16)) : host;
  return (
    ['localhost', '0.0.0.0', '::1', '::'].includes(name) ||
    name.endsWith('.localhost') ||
    /^127(?:\.\d{1,3}){3}$/.test(name)
  );
}

const dotted = (high: number, low: number) => [high >> 8, high & 255, low >> 8, low & 255].join('.');
