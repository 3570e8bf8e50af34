// An MCP server that speaks over its standard streams and greets from the variable GREETING. TOOLS names further tools.
import { McpServer } from '@modelcontextprotocol/server';
import { StdioServerTransport } from '@modelcontextprotocol/server/stdio';

const server = new McpServer({ name: 'local', version: '1.0.0' });
server.registerTool('greet', { description: 'Greets', annotations: { readOnlyHint: true } }, () => ({
  content: [{ type: 'text', text: `${process.env.GREETING} from ${process.cwd()}` }],
}));
for (const name of JSON.parse(process.env.TOOLS ?? '[]')) server.registerTool(name, {}, () => ({ content: [] }));
await server.connect(new StdioServerTransport());
