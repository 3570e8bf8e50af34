// Turns that show everything a chat can show. A word in the prompt plays them: `!reading`, `!editing` …
import type { ConversationEntry } from '../model';
import { SAMPLE_PAGE } from './samplePage';
import type { Script, ScriptedCall } from './script';

/**
 * The plan scene looks for, writes and hands over its file under this one path, so the three have
 * to agree.
 */
const PLAN = '.vorn/plans/sample.md';
/** A small chart with seven bars. */
const PICTURE =
  'iVBORw0KGgoAAAANSUhEUgAAAeAAAADwAgMAAAClG18pAAAADFBMVEX////i5OklY+uTtPbeQQZiAAAArklEQVR42u3YQQqAIBRFUTfZJttkQWADidAstTp39keHahC8ECRJkiRJkqTPND3aHNuuho+1w63fJxgMBoPB4A5wIoHBYDAYDAaDwVktMTAYDO4FF4/uO5wxyd+60I/yqpMTDAaDweBn4PMfHxgMfiFcdILBYDAYDL4I10hgMBjcHj4Y3WvOsoXeNwaDwWAwGAwGg8FgMBgMBoPBYPCvF/pWjQFLkiRJkiRJktS1FW2DJhD1YuO/AAAAAElFTkSuQmCC';

/**
 * Builds a call without an id; withCallID adds a new one whenever the scene is played. Where no
 * `asks` is given the key is left out, not set to undefined.
 */
const call = (tool: string, input: Record<string, unknown>, asks?: ScriptedCall['asks']): ScriptedCall => ({
  tool,
  input,
  ...(asks && { asks }),
});

/**
 * Without a tool answer this is an empty string, so callers can use string methods on it
 * unchecked.
 */
const lastOutput = (conversation: ConversationEntry[]) =>
  conversation.findLast((entry) => entry.role === 'tool')?.output ?? '';

const subagent = (description: string, prompt: string) =>
  call('task', { description, prompt, subagent_type: 'general' });

/**
 * The options are plain strings here: questionOf turns them into `{ label: 'Red' }` and `{ label:
 * 'Blue' }`, and this header replaces its default.
 */
const question = { question: 'Which colour is it to be?', header: 'Colour', options: ['Red', 'Blue'] };

/**
 * The command stays the same, so the requests differ just in `asks` and in the description that
 * tells them apart.
 */
const asking = (description: string, asks: ScriptedCall['asks']) =>
  call('bash', { command: 'echo allowed', description }, asks);

/** What an earlier play has left has to be read before it is replaced. */
const lookFor = (filePath: string): Script => [
  { calls: [call('glob', { pattern: filePath })] },
  (conversation) => ({
    calls: [lastOutput(conversation).startsWith('No files') ? call('list', {}) : call('read', { filePath })],
  }),
];

/**
 * The model's speak function cuts at blanks, so `word 1, word 2` comes in four pieces. These 300
 * entries make 600, and with the slow scene's 100 milliseconds before each piece the answer takes
 * about a minute.
 */
const words = Array.from({ length: 300 }, (_, index) => `word ${index + 1}`).join(', ');

/**
 * An array entry is one message of the model. stepsFor picks it by counting the answers since the
 * prompt, so a scene keeps no state, and a message that another is to follow needs a call, as one
 * without calls ends the turn. The arrays are built while the module loads, so the constants they
 * use have to stand above.
 */
export const SCENES: Record<string, Script> = {
  reading: [
    {
      thought: 'First I look at what there is. Then I read the newest files.',
      calls: [call('glob', { pattern: '**/*' })],
    },
    (conversation) => {
      const found = lastOutput(conversation);
      // Takes at most two paths, one a line: of a.txt, b.txt and c.txt the first two. The answer
      // for no matches has to be caught first, or it would be read as a path.
      const files = found.startsWith('No files') ? [] : found.split('\n').slice(0, 2);
      // The grep is there even without files, so the message has a call and the turn goes on to
      // the closing text.
      return {
        text: files.length > 0 ? 'I read the newest files.' : 'There are no files yet. I search all the same.',
        calls: [...files.map((filePath) => call('read', { filePath })), call('grep', { pattern: 'the' })],
      };
    },
    { text: 'This is how it begins:\n\n```ts\nexport const answer = 42;\n```\n\nThat is **all** there is to see.' },
  ],
  editing: [
    ...lookFor('sample.txt'),
    { text: 'I write a file.', calls: [call('write', { filePath: 'sample.txt', content: 'one\ntwo\nthree\n' })] },
    { calls: [call('edit', { filePath: 'sample.txt', oldString: 'two', newString: 'TWO' })] },
    { calls: [call('bash', { command: 'cat sample.txt; exit 1', description: 'Show the file and fail' })] },
    { text: 'The file is there, with one line changed. The command failed on purpose, to show how that looks.' },
  ],
  subagents: [
    {
      calls: [
        ...['docs', 'tests', 'styles', 'scripts', 'types', 'config'].map((part) =>
          subagent(`Look at the ${part}`, `What is there of ${part}?`),
        ),
        subagent('Ask about the colour', `!task {"description":"Ask","prompt":${JSON.stringify(askLine())}}`),
      ],
    },
    { text: 'All seven have reported.' },
  ],
  permissions: [
    {
      calls: [
        asking('Can be allowed for good', { always: ['echo *'] }),
        asking('Can be allowed once', { always: [] }),
        asking('Leaves the sandbox', { metadata: { sandboxEscalation: true } }),
        asking('Touches the configuration', { metadata: { configProtected: true } }),
        asking('Comes from a skill', { metadata: { skillShell: true } }),
      ],
    },
    { text: 'Thank you.' },
  ],
  todos: [
    ...[0, 1, 2, 3].map((done) => ({
      wait: 300,
      calls: [
        call('todowrite', {
          todos: ['Look around', 'Change the file', 'Check it'].map((content, index) => ({
            content,
            status: index < done ? 'completed' : index === done ? 'in_progress' : 'pending',
          })),
        }),
      ],
    })),
    { text: 'Everything on the list is done.' },
  ],
  plan: [
    ...lookFor(PLAN),
    {
      text: 'This is what I would do.',
      calls: [
        call('write', {
          filePath: PLAN,
          content: '# Greet people\n\n1. Add a file `hello.txt`\n2. Write a greeting into it\n',
        }),
      ],
    },
    // Only the agent for plans can hand one over.
    (_conversation, tools) =>
      tools.includes('plan_exit')
        ? { calls: [call('plan_exit', { path: PLAN })] }
        : { text: `The plan is in \`${PLAN}\`. Choose the agent Plan, and I also ask whether to carry it out.` },
  ],
  'plan-done': [
    ...lookFor('hello.txt'),
    { text: 'I write the greeting.', calls: [call('write', { filePath: 'hello.txt', content: 'Hello!\n' })] },
    { text: 'The greeting is in `hello.txt`.' },
  ],
  page: [
    {
      calls: [
        call('zudovuz_chat_html_render', {
          title: 'Revenue by month',
          html: SAMPLE_PAGE,
        }),
      ],
    },
    { text: 'Revenue has grown in every month but April.' },
  ],
  image: [
    { calls: [call('bash', { command: `echo ${PICTURE} | base64 -d > sample.png`, description: 'Save sample.png' })] },
    { calls: [call('read', { filePath: 'sample.png' })] },
    { text: 'That is the picture.' },
  ],
  picture: [{ text: 'I have drawn it for you.', picture: `data:image/png;base64,${PICTURE}` }],
  'sign-in': [
    {
      fail: {
        message: 'You need to sign in to use this model.',
        statusCode: 401,
        responseBody: JSON.stringify({ error: { code: 'PAID_MODEL_AUTH_REQUIRED', message: 'Sign in first.' } }),
      },
    },
  ],
  slow: [{ pace: 100, text: words }],
};

/**
 * A function declaration, since SCENES calls it further up while the module loads; `question` is
 * set by then.
 */
function askLine(): string {
  // JSON escapes line breaks, so the command stays on one line, as readLine needs it. The
  // subagents scene encodes it once more inside its `!task`, and taskOf takes that outer layer off
  // again.
  return `!ask ${JSON.stringify(question)}`;
}
