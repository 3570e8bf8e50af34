// JSON as Python writes it.

/** With those that only Python writes. */
const NUMBER = /-?(?:Infinity|NaN|\d+(?:\.\d+)?(?:[eE][+-]?\d+)?)/y;

/** Results can be many megabytes, so each string in them is passed over at one go. */
export function replaceNumbers(json: string, wordOf: (number: string) => string): string {
  let replaced = '';
  let copied = 0;
  for (let at = 0; at < json.length; at++) {
    if (json[at] === '"') at = endOfString(json, at);
    else if ('-0123456789IN'.includes(json[at]!)) {
      NUMBER.lastIndex = at;
      const number = NUMBER.exec(json)?.[0] ?? json[at]!;
      const word = wordOf(number);
      if (word !== number) {
        replaced += json.slice(copied, at) + word;
        copied = at + number.length;
      }
      at += number.length - 1;
    }
  }
  return copied === 0 ? json : replaced + json.slice(copied);
}

function endOfString(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end >= 0; end = json.indexOf('"', end + 1)) {
    let slashes = 0;
    while (json[end - 1 - slashes] === '\\') slashes++;
    if (slashes % 2 === 0) return end;
  }
  return json.length;
}

/** Python writes numbers that JSON doesn't have. */
export const withoutNaN = (json: string) =>
  replaceNumbers(json, (number) => (Number.isFinite(Number(number)) ? number : 'null'));
