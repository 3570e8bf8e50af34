/*
 * Checks in a real browser that signs which turn letters round stay without effect outside a name,
 * by measuring where the last five characters, " now?", are drawn.
 */
import { expect, it } from 'vitest';
import { nameInText } from './nameInText';

const placeOf = (text: Text, index: number) => {
  const range = document.createRange();
  range.setStart(text, index);
  range.setEnd(text, index + 1);
  return range.getBoundingClientRect().left;
};

it.each(['\u202Etxt.live', '\u202E\u2066a', 'a\u2069\u202Eb', '\u2067a'])(
  'keeps the words after a name in their order: %j',
  (name) => {
    const text = new Text(`Delete “${nameInText(name)}” now?`);
    document.body.append(text);
    const end = text.length;
    const places = [end - 5, end - 4, end - 3, end - 2, end - 1].map((index) => placeOf(text, index));
    text.remove();
    expect(places).toEqual(places.toSorted((one, other) => one - other));
    // Equal places would pass as sorted too, so five different ones are required.
    expect(new Set(places).size).toBe(5);
  },
);
