// Text in Markdown. A door of its own, for no window needs the libraries behind it to start.
export { MarkdownView } from './MarkdownView';
