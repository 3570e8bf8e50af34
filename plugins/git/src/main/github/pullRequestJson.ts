import { isRecord, KernelError } from '@vorn/kernel';
import type { PullRequest } from '../../contracts';

const FIELDS = 'number,url,title,baseRefName,headRefName,state,isDraft,updatedAt,closedAt,mergedAt';
const LOOKUP_FIELDS = `${FIELDS},headRefOid,mergeCommit`;

/** What the tool is asked to say of a pull request. */
export const pullRequestFields = {
  plain: FIELDS,
  lookup: LOOKUP_FIELDS,
  lookupWithOwner: `${LOOKUP_FIELDS},headRepositoryOwner`,
} as const;

const STATES: Readonly<Record<string, PullRequest['state']>> = { OPEN: 'open', CLOSED: 'closed', MERGED: 'merged' };

/** A pull request with the commits that tell whether it is still about what is checked out. */
export interface Candidate {
  pullRequest: PullRequest;
  headSha: string | null;
  mergeSha: string | null;
}

const isText = (value: unknown): value is string => typeof value === 'string';
export const isCommitId = (value: unknown): value is string => isText(value) && /^[0-9a-f]{7,64}$/i.test(value);

/** The tool writes the year 1 for "never". */
const timeOf = (value: unknown) =>
  isText(value) && !value.startsWith('0001-') && !Number.isNaN(Date.parse(value)) ? value : null;

export function readCandidate(value: unknown): Candidate {
  const json = isRecord(value) ? value : {};
  const { number, url, title, baseRefName, headRefName, isDraft, headRefOid, mergeCommit } = json;
  const state = STATES[String(json.state)];
  if (
    typeof number !== 'number' ||
    !isText(url) ||
    !isText(title) ||
    !isText(baseRefName) ||
    !isText(headRefName) ||
    typeof isDraft !== 'boolean' ||
    !state
  ) {
    throw new KernelError('BUSINESS', 'GitHub CLI returned invalid pull request data.');
  }
  const mergeSha = isRecord(mergeCommit) ? mergeCommit.oid : undefined;
  return {
    pullRequest: {
      number,
      url,
      title,
      baseBranch: baseRefName,
      headBranch: headRefName,
      state,
      isDraft,
      closedAt: timeOf(json.closedAt),
      mergedAt: timeOf(json.mergedAt),
      ...(isCommitId(headRefOid) && { headSha: headRefOid }),
    },
    headSha: isCommitId(headRefOid) ? headRefOid : null,
    mergeSha: isCommitId(mergeSha) ? mergeSha : null,
  };
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export const recordsOf = (value: unknown): Record<string, unknown>[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];
