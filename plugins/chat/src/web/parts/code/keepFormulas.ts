type Code = number | null;
type State = (code: Code) => State | undefined;

/** What the parser offers to whoever reads its letters one by one. */
interface Effects {
  enter(type: 'data' | 'lineEnding'): void;
  exit(type: 'data' | 'lineEnding'): void;
  consume(code: Code): void;
}

const isEndOfLine = (code: Code): boolean => code !== null && code < -2;
const isSpace = (code: Code): boolean => code === null || code < 0 || code === 32;
const is = (code: Code, letters: string): boolean =>
  code !== null && code > 0 && letters.includes(String.fromCharCode(code));
const isWordLetter = (code: Code): boolean => code !== null && code > 0 && /[a-z\d]/i.test(String.fromCharCode(code));

/**
 * Reads `$x$`, `$$x$$`, `\(x\)` and `\[x\]`. An amount such as $5 begins none: no space stands at the inner side of a
 * dollar sign, no letter or digit at the outer one. Brackets are a formula where it has its lines for itself.
 */
function readFormula(this: { previous: Code }, effects: Effects, ok: State, nok: State): State {
  const { previous } = this;
  let last: Code = null;
  let closing = '';

  const take = (code: Code, next: State): State => {
    effects.consume(code);
    last = code;
    return next;
  };
  const end: State = (code) => {
    effects.exit('data');
    return ok(code);
  };
  const endOfDollar: State = (code) => (isWordLetter(code) ? nok(code) : end(code));
  const endOfBracket: State = (code) =>
    closing === ']' && code !== null && !isEndOfLine(code) ? nok(code) : end(code);

  const go: State = (code) => {
    if (code === null || is(code, '`')) return nok(code);
    if (isEndOfLine(code)) {
      effects.exit('data');
      effects.enter('lineEnding');
      effects.consume(code);
      effects.exit('lineEnding');
      last = code;
      return goOn;
    }
    if (is(code, '\\')) return take(code, escaped);
    if (is(code, '*') && (isSpace(last) || is(last, '('))) return take(code, unless('*'));
    if (is(code, ']')) return take(code, unless('('));
    if (!closing.startsWith('$') || !is(code, '$')) return take(code, go);
    if (closing === '$$') return take(code, (next) => (is(next, '$') ? take(next, end) : nok(next)));
    return isSpace(last) ? nok(code) : take(code, endOfDollar);
  };
  // What is entered before the next letter is there begins before its line, and words of it are lost.
  const goOn: State = (code) => {
    effects.enter('data');
    return go(code);
  };
  // Bold words and links stand between two prices, as in "$$ or **$$$**", and in no formula.
  const unless =
    (letter: string): State =>
    (code) =>
      is(code, letter) ? nok(code) : go(code);
  const escaped: State = (code) => {
    if (isSpace(code)) return go(code);
    if (closing.startsWith('$')) return take(code, go);
    if (is(code, closing)) return take(code, endOfBracket);
    // Another one begins before this has ended.
    return is(code, '([') ? nok(code) : take(code, go);
  };

  const afterDollar: State = (code) => {
    closing = is(code, '$') ? '$$' : '$';
    if (closing === '$$') return take(code, go);
    return isSpace(code) ? nok(code) : go(code);
  };
  const afterBackslash: State = (code) => {
    const isAlone = previous === null || isEndOfLine(previous);
    if (!is(code, isAlone ? '([' : '(')) return nok(code);
    closing = is(code, '(') ? ')' : ']';
    return take(code, go);
  };
  return (code) => {
    effects.enter('data');
    return take(code, is(code, '$') ? afterDollar : afterBackslash);
  };
}

const formula = {
  name: 'formula',
  tokenize: readFormula,
  previous: (code: Code) => !isWordLetter(code) && !is(code, '$'),
};

/** A remark plugin: formulas stand as they were written. Markdown would take stars and backslashes from them. */
export function remarkKeepFormulas(this: unknown): void {
  const data = (this as { data(): { micromarkExtensions?: unknown[] } }).data();
  (data.micromarkExtensions ??= []).push({ text: { 36: formula, 92: formula } });
}
