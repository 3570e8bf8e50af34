/** What the agent server's configuration brings, by the names of the queries that ask for it. */
const AGENT_LISTS = ['command.list', 'app.agents'];

export const isAgentList = ({ queryKey: [, name] }: { queryKey: readonly unknown[] }): boolean =>
  AGENT_LISTS.includes(String(name));
