/**
 * What is left of a program's words without its options, or nothing where one of these is not named. They are named as
 * `getopt` does it, the long ones behind the others: `nk:U:: --key: --reverse`.
 */
export function wordsBesides(options: string, words: readonly string[]): string[] | undefined {
  const known = new Map([
    ['--help', ''],
    ['--version', ''],
  ]);
  for (const word of options.split(' ')) {
    const entries = word.startsWith('--') ? /^(.*?)(:*)$/.exec(word) : undefined;
    for (const [, name = '', value = ''] of entries ? [entries] : word.matchAll(/([^:])(:*)/g)) known.set(name, value);
  }
  // Of a pattern people expect that it can look like an option. Of another word, git may even take it for one behind `--`.
  const looksLikeOption = (word = '') => /^-\D/.test(word);
  const others: string[] = [];
  for (let index = 0; index < words.length; index++) {
    const word = words[index]!;
    if (word === '--') {
      const rest = words.slice(index + 1);
      return known.get('e') === ':' || !rest.some(looksLikeOption) ? [...others, ...rest] : undefined;
    }
    if (!/^-./.test(word)) {
      others.push(word);
      continue;
    }
    // The last of several letters may have a value, behind it or in the next word.
    const isLong = word.startsWith('--');
    const letters = word.slice(1).split('');
    const last = letters.findIndex((letter) => known.get(letter) !== '');
    const name = isLong ? word.split('=', 1)[0]! : letters.at(last)!;
    const value = known.get(name);
    const hasOwn = isLong ? word !== name : last >= 0 && last < letters.length - 1;
    if (value === undefined || (value === '' && hasOwn)) return undefined;
    if (value !== ':' || hasOwn) continue;
    index++;
    if (name !== 'e' && looksLikeOption(words[index])) return undefined;
  }
  return others;
}
