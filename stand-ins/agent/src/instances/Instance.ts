import { dirname } from 'node:path';
import { findAgent, listAgents } from '../config/agents';
import type { AgentDefinition } from '../config/agents';
import { listCommands } from '../config/commands';
import type { CommandDefinition } from '../config/commands';
import { findUserConfigFile } from '../config/configFile';
import { loadConfig } from '../config/loadConfig';
import type { LoadedConfig } from '../config/loadConfig';
import { listSkills } from '../config/skills';
import type { Skill } from '../config/skills';
import type { McpEntry } from '../mcp/McpConnection';
import { McpServers } from '../mcp/McpServers';

/** What the agent has loaded for one folder. */
export class Instance {
  readonly directory: string;
  readonly config: LoadedConfig;
  readonly agents: AgentDefinition[];
  readonly skills: Skill[];
  readonly commands: CommandDefinition[];
  readonly mcp: McpServers;

  constructor(directory: string, environment: NodeJS.ProcessEnv) {
    this.directory = directory;
    this.config = loadConfig(environment);
    this.agents = listAgents(this.config);
    const configFolders = [dirname(findUserConfigFile(environment)), environment.VORN_CONFIG_DIR ?? ''].filter(Boolean);
    this.skills = listSkills(configFolders);
    this.commands = listCommands(this.config, this.skills);
    this.mcp = new McpServers((this.config.merged.mcp ?? {}) as Record<string, McpEntry>, directory);
  }

  agent(name: string | undefined): AgentDefinition {
    return findAgent(this.config, name);
  }
}
