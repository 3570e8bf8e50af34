import type { CSSProperties, ReactNode } from 'react';

export interface Token {
  content: string;
  /** Where the token begins in the whole code. */
  offset: number;
}

const styles = new Map<string, CSSProperties | undefined>();

const toCamelCase = (name: string) =>
  name.startsWith('--') ? name : name.replace(/-([a-z])/g, (_match, letter: string) => letter.toUpperCase());

/** The style of a token as React takes it. Text in the theme's own colour follows the text around it. */
function tokenStyle(declarations: string, foreground: string): CSSProperties | undefined {
  const key = `${foreground}\n${declarations}`;
  if (styles.has(key)) return styles.get(key);
  const entries = declarations.split(';').flatMap((declaration): [string, string][] => {
    const colon = declaration.indexOf(':');
    if (colon <= 0) return [];
    const [name, value] = [declaration.slice(0, colon).trim(), declaration.slice(colon + 1).trim()];
    return name === 'color' && value.toLowerCase() === foreground ? [] : [[toCamelCase(name), value]];
  });
  const style = entries.length > 0 ? (Object.fromEntries(entries) as CSSProperties) : undefined;
  styles.set(key, style);
  return style;
}

export function tokenNode({ content, offset }: Token, declarations: string, foreground: string): ReactNode {
  const style = tokenStyle(declarations, foreground);
  return style ? (
    <span key={offset} style={style}>
      {content}
    </span>
  ) : (
    content
  );
}
