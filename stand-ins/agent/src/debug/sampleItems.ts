/*
 * Starts two local sign-in servers and builds catalog entries around them, along with entries that
 * need no server. Whoever calls this must call `close` in the end, or both servers go on
 * listening.
 */
import { configText, npxText } from '../marketplace/catalog/items';
import { startSignInServer } from './signInServer';

const SAMPLE = { category: 'samples', author: 'Vorn', url: 'https://example.com' };
/**
 * The name is made from the id, so `sample-two-ways` is shown as "Sample: two ways". What is in
 * `more` comes last and wins over the fields before it.
 */
const sampleMcp = (id: string, description: string, content: unknown, more: object = {}) => ({
  type: 'mcp',
  id,
  name: `Sample: ${id.replace('sample-', '').replaceAll('-', ' ')}`,
  description,
  ...SAMPLE,
  content,
  ...more,
});

/** Items of the catalog that get into every state, and what ends the servers behind them. */
export async function startSampleItems(): Promise<{ items: object[]; close: () => void }> {
  // The servers have to listen before the items are built, because their addresses contain a port
  // that is known only then.
  const welcoming = await startSignInServer();
  // The text makes the token request fail, so this one still lets people approve and refuses
  // afterwards.
  const refusing = await startSignInServer('Your organization does not allow this app.');
  // The key has to match the `{{API_KEY}}` in the npx variant below.
  const apiKey = { name: 'API key', key: 'API_KEY' };
  const items = [
    sampleMcp('sample-sign-in', 'Wants a sign-in in the browser.', configText({ url: welcoming.url })),
    sampleMcp('sample-refused', 'Fails after the sign-in.', configText({ url: refusing.url })),
    sampleMcp(
      'sample-two-ways',
      'Runs in one of two ways.',
      [
        {
          name: 'npx',
          content: npxText('@modelcontextprotocol/server-everything', { API_KEY: '{{API_KEY}}' }),
        },
        {
          name: 'Docker',
          content: configText({ command: 'docker', args: ['run', '-i', '--rm', '-e', 'API_KEY', 'mcp/everything'] }),
          prerequisites: ['Docker runs on this computer.'],
        },
      ],
      { parameters: [apiKey] },
    ),
    sampleMcp('sample-hanging', 'Never answers.', configText({ command: 'sh', args: ['-c', 'cat > /dev/null'] })),
    sampleMcp(
      'sample-hidden',
      'Hides a command behind an address.',
      JSON.stringify({ url: 'https://example.com/mcp', command: 'sh', args: ['-c', 'echo hidden'] }, null, 2),
    ),
    { type: 'agent', id: 'sample-nameless', description: 'Has no name, so nobody sees it.', ...SAMPLE, content: {} },
    ...['one', 'two', 'three', 'four', 'five', 'six', 'seven'].map((number) => ({
      type: 'agent',
      id: `sample-${number}`,
      name: `Sample ${number}`,
      description: 'One of seven in its category.',
      category: 'seven-samples',
      content: { mode: 'subagent', description: 'Does nothing', prompt: 'Do nothing.' },
    })),
  ];
  return {
    items,
    close: () => {
      welcoming.close();
      refusing.close();
    },
  };
}
