/**
 * Filters a branch name per keystroke and checks the finished one. The filter drops what is wrong
 * wherever it stands; endings are left to the check, since more may follow.
 */
const MAX_LENGTH = 255;
const isControl = (character: string) => character < ' ' || character === '\u007F';

/** Leaves out of a name, while it is typed, what git would refuse. */
export function sanitizeBranchName(text: string): string {
  let name = '';
  for (const typed of text) {
    const character = typed === ' ' ? '-' : typed;
    // Looks at what was kept, not at what was typed. In "-/a//b" the dash is dropped, so the slash
    // after it is still first and goes too, which leaves "a/b".
    const last = name.at(-1);
    const isDropped =
      isControl(character) ||
      '~^:?*[\\'.includes(character) ||
      (character === '-' && last === undefined) ||
      (character === '/' && (last === undefined || last === '/')) ||
      (character === '.' && (last === undefined || last === '/' || last === '.')) ||
      (character === '{' && last === '@');
    if (!isDropped) name += character;
  }
  return name.slice(0, MAX_LENGTH);
}

export const isValidBranchName = (name: string): boolean =>
  name !== '' && name !== '@' && !/[/.]$/.test(name) && !name.split('/').some((part) => part.endsWith('.lock'));
