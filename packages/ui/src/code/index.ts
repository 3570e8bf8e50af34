// Blocks of code in a text. A door of its own: the languages and their colours are loaded with the first block.
export { CodeBlock, codeInPre, HighlightedCode } from './CodeBlock';
