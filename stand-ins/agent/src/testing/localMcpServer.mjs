// An MCP server that speaks over its standard streams and greets from the variable GREETING.
import { McpServer } from '@modelcontextprotocol/server';
import { StdioServerTransport } from '@modelcontextprotocol/server/stdio';

const server = new McpServer({ name: 'local', version: '1.0.0' });
server.registerTool('greet', { description: 'Greets', annotations: { readOnlyHint: true } }, () => ({
  content: [{ type: 'text', text: `${process.env.GREETING} from ${process.cwd()}` }],
}));
await server.connect(new StdioServerTransport());
