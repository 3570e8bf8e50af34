/*
 * Shows a fixed question and a Markdown answer as a sample of chat text, hidden from screen
 * readers because neither is a real message.
 */
import { MarkdownView } from '@vorn/ui/markdown';

/**
 * The backticks put inline code into the sample beside the prose.
 */
const ANSWER =
  'Sure. I softened the body colour and kept `text-sm` as the base. Lines stay at 1.5× the size, so long answers keep their rhythm.';

/** How a chat reads at the chosen text size. */
export const ChatTextPreview = () => (
  <div aria-hidden className="chat-text grid gap-3 text-sm leading-[1.5]">
    <p className="max-w-4/5 justify-self-end rounded-xl bg-state-selected px-3.5 py-2">
      Can you make long replies easier to read?
    </p>
    <MarkdownView text={ANSWER} className="leading-[1.5]" />
  </div>
);
