import { startOf } from '../../cutText';

const LONGEST_QUOTE = 200;

const ADVICE = 'To have real work done, connect a model in Settings → AI Providers and choose it below.';

const INTRODUCTION = `I am the built-in model. I need no account and no network, and I answer every question like this. ${ADVICE}

You can also watch me work in this folder. Send one of these words:

- \`!reading\` looks through the files
- \`!editing\` writes a file, changes it and runs a command
- \`!permissions\` asks for your permission
- \`!todos\` works through a list
- \`!plan\` writes a plan; the agent Plan also asks whether to carry it out`;

/** What the scripted model says to words that it cannot carry out. It introduces itself once. */
export function answerTo(prompt: string, isFirst: boolean): string {
  const text = prompt.trim().replace(/\s+/g, ' ');
  const quote = text.length > LONGEST_QUOTE ? `${startOf(text, LONGEST_QUOTE)}…` : text;
  return `You said: ${quote}\n\n${isFirst ? INTRODUCTION : `I am the built-in model, so this is all I can say. ${ADVICE}`}`;
}
