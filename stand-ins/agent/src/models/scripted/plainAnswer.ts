/*
 * Writes the scripted model's answer to a prompt that holds nothing it can carry out: a quote of
 * the prompt, then the long introduction the first time or a short reminder later. Both end up
 * pointing to the settings for a real model.
 */
import { startOf } from '../../cutText';

const LONGEST_QUOTE = 200;

const ADVICE = 'To have real work done, connect a model in [Settings → AI Providers](#/settings/ai-providers).';

const introduction = (
  played: string | undefined,
) => `I am the built-in model${played ? `, and I play ${played}` : ''}. I need no network, and I answer every question like this. ${ADVICE}

You can also watch me work in this folder. Send one of these words:

- \`!reading\` looks through the files
- \`!editing\` writes a file, changes it and runs a command
- \`!permissions\` asks for your permission
- \`!todos\` works through a list
- \`!plan\` writes a plan; the agent Plan also asks whether to carry it out`;

/** What the scripted model says to words that it cannot carry out. It introduces itself once, and says whom it plays. */
export function answerTo(prompt: string, isFirst: boolean, played?: string): string {
  // Line breaks become spaces, so the quote stays on one line and its length is measured without
  // the extra whitespace.
  const text = prompt.trim().replace(/\s+/g, ' ');
  const quote = text.length > LONGEST_QUOTE ? `${startOf(text, LONGEST_QUOTE)}…` : text;
  return `You said: ${quote}\n\n${isFirst ? introduction(played) : `${played ? `I only play ${played}` : 'I am the built-in model'}, so this is all I can say. ${ADVICE}`}`;
}
