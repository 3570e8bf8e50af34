import { existsSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { findAgent, listAgents } from '../config/agents';
import type { AgentDefinition } from '../config/agents';
import { listCommands } from '../config/commands';
import type { CommandDefinition } from '../config/commands';
import { isRecord } from '../config/configFile';
import { loadConfig } from '../config/loadConfig';
import type { LoadedConfig } from '../config/loadConfig';
import { projectPlace, userPlace } from '../config/places';
import { listSkills } from '../config/skills';
import type { Skill } from '../config/skills';
import type { McpConnections } from '../mcp/McpConnections';
import { McpServers } from '../mcp/McpServers';

/** What the agent has loaded for one folder. */
export class Instance {
  readonly directory: string;
  /** Without its folder there is still all that is configured, but for the MCP servers: nobody would end them. */
  readonly hasFolder: boolean;
  readonly config: LoadedConfig;
  readonly configFolders: string[];
  /** What only the person lets the agent change. The configuration may be a link to a file elsewhere. */
  readonly protectedPaths: string[];
  readonly agents: AgentDefinition[];
  readonly skills: Skill[];
  readonly commands: CommandDefinition[];
  readonly mcp: McpServers;
  readonly #environment: NodeJS.ProcessEnv;

  constructor(directory: string, environment: NodeJS.ProcessEnv, connections: McpConnections) {
    this.directory = directory;
    this.hasFolder = existsSync(directory);
    this.#environment = environment;
    this.config = loadConfig(environment, directory);
    this.agents = listAgents(this.config);
    const places = [userPlace(environment), projectPlace(environment, directory)];
    this.configFolders = [...places.map(({ folder }) => folder), environment.VORN_CONFIG_DIR ?? ''].filter(Boolean);
    this.protectedPaths = [...this.configFolders, ...places.map(({ file }) => file)];
    this.skills = listSkills(this.configFolders);
    this.commands = listCommands(this.config, this.skills);
    const configured = this.hasFolder ? this.config.merged.mcp : undefined;
    const servers = Object.entries(configured ?? {}).filter(([, entry]) => isRecord(entry));
    const ofProject = new Set(Object.keys(this.config.ofProject.mcp ?? {}));
    this.mcp = new McpServers(Object.fromEntries(servers), directory, connections, ofProject);
  }

  /** Whether the folder has gone, or other things are configured by now. Fails where the configuration cannot be read. */
  get isOutdated(): boolean {
    if (!existsSync(this.directory)) return true;
    const present = [loadConfig(this.#environment, this.directory), listSkills(this.configFolders)];
    return !isDeepStrictEqual(present, [this.config, this.skills]);
  }

  /** Whether the files of the project are kept as they were, so that a turn can be taken back. */
  get keepsSnapshots(): boolean {
    return this.config.merged.snapshot !== false;
  }

  agent(name: string | undefined): AgentDefinition {
    return findAgent(this.config, name);
  }
}
