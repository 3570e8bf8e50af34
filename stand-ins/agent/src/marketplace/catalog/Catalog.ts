import type { ServerResponse } from 'node:http';
import { AGENTS } from './agents';
import type { CatalogItem, CatalogSkill } from './items';
import { MCP_SERVERS } from './mcpServers';
import { SKILLS } from './skills';

const SKILL_PATH = '/catalog/skills/';

/** What can be installed. Most of it needs no network, or only npm's. */
export class Catalog {
  readonly #serverUrl: () => string;
  readonly #samples: readonly object[];

  /** The samples are not checked: some are wrong on purpose. */
  constructor(serverUrl: () => string, samples: readonly object[] = []) {
    this.#serverUrl = serverUrl;
    this.#samples = samples;
  }

  list(): object[] {
    const servers = MCP_SERVERS.map((server): CatalogItem => ({ type: 'mcp', ...server }));
    return [...AGENTS, ...this.#skills(), ...servers, ...this.#samples];
  }

  #skills(): CatalogSkill[] {
    return SKILLS.map(({ text: _text, ...skill }) => {
      const githubUrl = this.#serverUrl() + SKILL_PATH + skill.id;
      return { type: 'skill', author: 'Vorn', ...skill, githubUrl, content: `${githubUrl}/SKILL.md` };
    });
  }

  /** Serves the text of a skill, for whoever wants to read it first. */
  servePage(path: string, response: ServerResponse): boolean {
    const [, id] = /^\/catalog\/skills\/([\w-]+)(?:\/SKILL\.md)?$/.exec(path) ?? [];
    const skill = SKILLS.find((one) => one.id === id);
    if (skill) response.setHeader('content-type', 'text/plain; charset=utf-8').end(skill.text);
    return skill !== undefined;
  }
}
