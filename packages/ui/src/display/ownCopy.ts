/**
 * A piece of a text that outlives it. The browser keeps all of a text as long as somebody has a piece of it: of one that
 * grows, all that it has ever been.
 */
export const ownCopy = (piece: string): string => ` ${piece}`.slice(1);
