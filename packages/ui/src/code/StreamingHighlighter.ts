import type { DiffsHighlighter, DiffsStreamTokenizer } from '@pierre/diffs';
import type { ReactNode } from 'react';
import { ownCopy } from '../display/ownCopy';
import { type Token, tokenNode } from './tokenNodes';

/** What is needed of the highlighter's library, which is loaded with the first block that has a language. */
export interface Highlighting {
  highlighter: Pick<DiffsHighlighter, 'getTheme' | 'createStreamTokenizer'>;
  declarationsOf: (token: never) => string;
}

interface HighlightedCode {
  language: string;
  theme: string;
  foreground: string;
  tokenizer: DiffsStreamTokenizer;
  code: string;
  /** Nodes that no further text can change. */
  stable: ReactNode[];
  rendered: ReactNode[];
}

const MAX_LENGTH = 50_000;
const MAX_LINE_LENGTH = 1000;

/** Colours a block of code while it is being written: only what is new is looked at. */
export class StreamingHighlighter {
  #state?: HighlightedCode;

  render(highlighting: Highlighting | undefined, language: string, theme: string, code: string): ReactNode {
    if (code.length > MAX_LENGTH) {
      this.dispose();
      return code;
    }
    if (highlighting) return this.#tokenize(highlighting, language, theme, code);
    // While another theme loads, the block keeps the colours that it has.
    const state = this.#state;
    return state?.language === language && state.code === code ? state.rendered : code;
  }

  dispose(): void {
    this.#state?.tokenizer.dispose();
    this.#state = undefined;
  }

  #tokenize({ highlighter, declarationsOf }: Highlighting, language: string, theme: string, code: string): ReactNode {
    const state = this.#stateFor(highlighter, language, theme, code);
    if (code === state.code) return state.rendered;
    const answer = state.tokenizer.enqueue(ownCopy(code.slice(state.code.length)));
    if (answer instanceof Promise) {
      // It comes too late to be used.
      answer.catch(() => {});
      this.dispose();
      return code;
    }
    const toNode = (token: Token) => tokenNode(token, declarationsOf(token as never), state.foreground);
    state.stable.push(...answer.stable.map(toNode));
    state.rendered = [...state.stable, ...answer.unstable.map(toNode)];
    state.code = code;
    return state.rendered;
  }

  #stateFor(highlighter: Highlighting['highlighter'], language: string, theme: string, code: string): HighlightedCode {
    const state = this.#state;
    if (state?.language === language && state.theme === theme && code.startsWith(state.code)) return state;
    this.dispose();
    const tokenizer = highlighter.createStreamTokenizer({
      lang: language,
      theme,
      tokenizeMaxLineLength: MAX_LINE_LENGTH,
      // Else a line that takes long, as on a busy machine, keeps one colour from there on.
      tokenizeTimeLimit: 0,
    } as Parameters<DiffsHighlighter['createStreamTokenizer']>[0]);
    const foreground = (highlighter.getTheme(theme) as { fg?: string }).fg?.toLowerCase() ?? '';
    this.#state = { language, theme, foreground, tokenizer, code: '', stable: [], rendered: [] };
    return this.#state;
  }
}
