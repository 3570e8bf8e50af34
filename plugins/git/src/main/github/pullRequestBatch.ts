// One question to GitHub about the pull requests of up to ten branches of one repository.

import { isRecord } from '@vorn/kernel';
import { parseJson, recordsOf } from './pullRequestJson';

export const BATCH_SIZE = 10;

const NODE =
  'number url title baseRefName headRefName state isDraft closedAt mergedAt headRefOid mergeCommit { oid } isCrossRepository';
const LIST = 'states: [OPEN, CLOSED, MERGED], first: 30, orderBy: { field: CREATED_AT, direction: DESC }';

export interface BatchEntry {
  branch: string;
  /** The name on the remote, where it is another one. */
  upstreamBranch?: string | undefined;
  commit: string;
}

interface BatchRequest {
  host: string;
  owner: string;
  name: string;
  entries: readonly BatchEntry[];
}

/** The arguments of the tool. Names travel as variables, never within the question. */
export function buildPullRequestBatchQuery({ host, owner, name, entries }: BatchRequest): string[] {
  const declarations = ['$owner: String!', '$name: String!'];
  const selections: string[] = [];
  const values = [`owner=${owner}`, `name=${name}`];
  entries.forEach(({ branch, upstreamBranch, commit }, index) => {
    const byHead = (variable: string) =>
      `${variable}: pullRequests(headRefName: $${variable}, ${LIST}) { nodes { ${NODE} } }`;
    declarations.push(`$b${index}: String!`, `$c${index}: GitObjectID!`);
    selections.push(
      byHead(`b${index}`),
      `c${index}: object(oid: $c${index}) { ... on Commit { associatedPullRequests(first: 5) { nodes { ${NODE} } } } }`,
    );
    values.push(`b${index}=${branch}`, `c${index}=${commit}`);
    if (upstreamBranch === undefined) return;
    declarations.push(`$u${index}: String!`);
    selections.push(byHead(`u${index}`));
    values.push(`u${index}=${upstreamBranch}`);
  });
  const query = `query(${declarations.join(', ')}) { repository(owner: $owner, name: $name) { ${selections.join(' ')} } }`;
  return ['api', 'graphql', '--hostname', host, '-f', `query=${query}`, ...values.flatMap((value) => ['-f', value])];
}

type Nodes = Record<string, unknown>[];

export interface BatchAnswer {
  byBranch: Nodes;
  byUpstream: Nodes;
  byHeadCommit: Nodes;
}

/** An entry that GitHub did not answer is null. */
export function parsePullRequestBatchResult(text: string, count: number): (BatchAnswer | null)[] {
  const nothing = Array.from({ length: count }, () => null);
  const answer = parseJson(text);
  const repository = isRecord(answer) && isRecord(answer.data) ? answer.data.repository : undefined;
  if (!isRecord(answer) || !isRecord(repository)) return nothing;

  const voided = new Set<number>();
  for (const error of Array.isArray(answer.errors) ? answer.errors : []) {
    const path: unknown = isRecord(error) ? error.path : undefined;
    const [, number] = /^[buc](\d+)$/.exec(Array.isArray(path) ? String(path[1]) : '') ?? [];
    if (number === undefined) return nothing;
    voided.add(Number(number));
  }
  const nodesOf = (value: unknown) => recordsOf(isRecord(value) ? value.nodes : undefined);
  return nothing.map((_, index) => {
    if (voided.has(index)) return null;
    const commit = repository[`c${index}`];
    return {
      byBranch: nodesOf(repository[`b${index}`]),
      byUpstream: nodesOf(repository[`u${index}`]),
      byHeadCommit: nodesOf(isRecord(commit) ? commit.associatedPullRequests : undefined),
    };
  });
}
