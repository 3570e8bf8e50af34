/*
 * Answers GraphQL queries about repositories and pull requests from a github.json and the bare git
 * repositories beside it. The answers getter gives graphql its root resolvers, which build plain
 * objects; nested fields that need more work are functions, run only when a query selects them.
 * State is parsed anew at each access and branch heads are asked of git, so edits and pushes show
 * at once. Only #create writes, and it replaces the whole file.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { GraphQLError } from 'graphql';

export interface SampleRepository {
  /** `<owner>/<name>` */
  name: string;
  description: string | null;
  isPrivate: boolean;
  isArchived: boolean;
  /** What it was forked from. */
  parent: string | null;
}

export interface SamplePullRequest {
  /** Where it stands. */
  repository: string;
  /**
   * #create counts on from the highest number in the whole file, so its numbers are unique across
   * repositories.
   */
  number: number;
  title: string;
  body: string;
  base: string;
  /** The branch, and the repository in which it lies. */
  head: string;
  headRepository: string;
  state: 'OPEN' | 'CLOSED' | 'MERGED';
  isDraft: boolean;
  /**
   * It also serves as the update time, and as the closing time of a pull request that is no longer
   * open.
   */
  createdAt: string;
}

/** The file that whoever tries something edits. It is read for every request. */
export interface GitHubState {
  viewer: string;
  /** How it answers. */
  mode: 'ready' | 'signed-out' | 'out-of-reach' | 'slow';
  repositories: SampleRepository[];
  pullRequests: SamplePullRequest[];
}

/**
 * Lists are given as one last page, so a client that follows cursors stops after it.
 */
const everything = { hasNextPage: false, endCursor: null };
/**
 * The __typename tells graphql which type stands behind the Actor interface.
 */
const actor = (login: string) => ({ __typename: 'User', id: login, login, name: login });

/**
 * A field left out does not narrow the list.
 */
interface PullRequestFilter {
  headRefName?: string;
  baseRefName?: string;
  states?: SamplePullRequest['state'][];
  first?: number;
}

/** Answers for the repositories and pull requests of a folder, as GitHub would. */
export class SampleGitHub {
  constructor(readonly folder: string) {}

  /**
   * Two accesses may see different contents, so code that needs one consistent view keeps the
   * result in a local, as #create does.
   */
  get state(): GitHubState {
    return JSON.parse(readFileSync(join(this.folder, 'github.json'), 'utf8')) as GitHubState;
  }

  /**
   * With a root value, graphql calls these functions with the field's arguments as the first
   * parameter.
   */
  get answers() {
    return {
      viewer: () => this.#viewer(),
      repository: ({ owner, name }: { owner: string; name: string }) => this.#repository(`${owner}/${name}`),
      search: ({ query }: { query: string }) => this.#search(query),
      createPullRequest: ({ input }: { input: Record<string, string | boolean> }) => this.#create(input),
    };
  }

  #viewer() {
    const { viewer, repositories } = this.state;
    const nodes = repositories.map(({ name }) => this.#repository(name));
    return { ...actor(viewer), repositories: () => ({ nodes, pageInfo: everything }) };
  }

  #repository(name: string): object {
    const { repositories } = this.state;
    // Case is ignored here only; what follows uses found.name. So "Acme/Demo" still finds the pull
    // requests stored under "acme/demo".
    const found = repositories.find((repository) => repository.name.toLowerCase() === name.toLowerCase());
    if (!found) throw new GraphQLError(`Could not resolve to a Repository with the name '${name}'.`);
    const [owner = '', own = ''] = found.name.split('/');
    const ofRepository = ({ headRefName, baseRefName, states, first }: PullRequestFilter) =>
      this.#list(
        (pullRequest) =>
          pullRequest.repository === found.name &&
          (!headRefName || pullRequest.head === headRefName) &&
          (!baseRefName || pullRequest.base === baseRefName) &&
          (!states || states.includes(pullRequest.state)),
        first,
      );
    return {
      id: found.name,
      name: own,
      nameWithOwner: found.name,
      owner: actor(owner),
      description: found.description,
      url: `https://github.com/${found.name}`,
      pushedAt: new Date().toISOString(),
      isPrivate: found.isPrivate,
      isArchived: found.isArchived,
      // As a function it follows the forks one step at a time, as deep as the query goes.
      parent: () => (found.parent ? this.#repository(found.parent) : null),
      // The default branch is whichever one HEAD of the bare repository points to.
      defaultBranchRef: () => ({ name: this.#git(found.name, 'symbolic-ref', '--short', 'HEAD') }),
      viewerPermission: 'ADMIN',
      hasIssuesEnabled: true,
      hasWikiEnabled: false,
      mergeCommitAllowed: true,
      rebaseMergeAllowed: true,
      squashMergeAllowed: true,
      // An unknown number gives undefined, which graphql answers as null.
      pullRequest: ({ number }: { number: number }) =>
        this.#list((pullRequest) => pullRequest.repository === found.name && pullRequest.number === number).nodes[0],
      pullRequests: ofRepository,
      // The commit is not looked up, so any oid gets an object; an unknown one merely has no pull
      // requests.
      object: ({ oid }: { oid: string }) => ({
        __typename: 'Commit',
        oid,
        // Only the present head of a branch matches; an earlier commit of the same branch finds
        // nothing.
        associatedPullRequests: () =>
          this.#list((pullRequest) => pullRequest.repository === found.name && this.#headOf(pullRequest) === oid),
      }),
    };
  }

  /**
   * Highest number first. The total is taken before the cut: with five matches and first = 2,
   * there are two nodes and a totalCount of 5.
   */
  #list(isWanted: (pullRequest: SamplePullRequest) => boolean, first = 100) {
    const found = this.state.pullRequests.filter(isWanted).sort((one, other) => other.number - one.number);
    const nodes = found.slice(0, first).map((pullRequest) => this.#pullRequest(pullRequest));
    return { nodes, totalCount: found.length, pageInfo: everything };
  }

  #search(query: string) {
    // The commit has to be the first word of the query, as in "<oid> repo:acme/demo".
    const [commit = ''] = query.split(' ');
    const { nodes, totalCount } = this.#list(
      (pullRequest) =>
        query.includes(`repo:${pullRequest.repository}`) &&
        pullRequest.state === 'OPEN' &&
        this.#headOf(pullRequest) === commit,
    );
    return { issueCount: totalCount, nodes, pageInfo: everything };
  }

  #pullRequest(pullRequest: SamplePullRequest) {
    const { repository, number, title, body, base, head, headRepository, state, isDraft, createdAt } = pullRequest;
    // A merged pull request gets both closedAt and mergedAt from this, a closed one only closedAt,
    // an open one neither.
    const closedAt = state === 'OPEN' ? null : createdAt;
    return {
      id: `${repository}#${number}`,
      number,
      url: `https://github.com/${repository}/pull/${number}`,
      title,
      body,
      baseRefName: base,
      headRefName: head,
      state,
      isDraft,
      createdAt,
      updatedAt: createdAt,
      closedAt,
      mergedAt: state === 'MERGED' ? closedAt : null,
      headRefOid: this.#headOf(pullRequest),
      mergeCommit: null,
      isCrossRepository: headRepository !== repository,
      headRepositoryOwner: actor(headRepository.split('/')[0] ?? ''),
    };
  }

  /**
   * Null when the branch or its repository does not exist; #create relies on that to check both
   * ends.
   */
  #headOf({ headRepository, head }: Pick<SamplePullRequest, 'headRepository' | 'head'>): string | null {
    return this.#git(headRepository, 'rev-parse', '--verify', '--quiet', `refs/heads/${head}`);
  }

  #git(repository: string, ...args: string[]): string | null {
    const cwd = join(this.folder, 'repositories', `${repository}.git`);
    try {
      // Arguments go to git as a list, without a shell, and the pipe keeps its complaints off the
      // console.
      return execFileSync('git', args, { cwd, encoding: 'utf8', stdio: 'pipe' }).trim();
    } catch {
      // A missing folder, a missing ref and a git that fails all end here.
      return null;
    }
  }

  #create(input: Record<string, string | boolean>) {
    const state = this.state;
    const { repositoryId, baseRefName, headRefName, title, body = '', draft = false } = input;
    const repository = String(repositoryId);
    // "mara:fix" means branch fix of mara; a plain "fix" belongs to the owner of the target
    // repository.
    const [owner, branch] = String(headRefName).includes(':')
      ? String(headRefName).split(':', 2)
      : [repository.split('/')[0], String(headRefName)];
    // The head may lie in the target itself or in a direct fork. For acme/demo, the owner mara
    // leads to mara/demo by way of its parent.
    const headRepository = state.repositories.find(
      ({ name, parent }) => name.startsWith(`${owner}/`) && (name === repository || parent === repository),
    )?.name;
    const head = String(branch);
    if (!headRepository || !this.#headOf({ headRepository, head })) {
      throw new GraphQLError("Head sha can't be blank, Base sha can't be blank, No commits between the branches");
    }
    if (!this.#headOf({ headRepository: repository, head: String(baseRefName) })) {
      throw new GraphQLError('Base ref must be a branch');
    }
    const isSame = (other: SamplePullRequest) =>
      other.repository === repository && other.head === head && other.headRepository === headRepository;
    // A closed or merged pull request from the same branch does not stand in the way of a new one.
    if (state.pullRequests.some((other) => isSame(other) && other.state === 'OPEN')) {
      throw new GraphQLError(`A pull request already exists for ${owner}:${head}.`);
    }
    // The 0 serves an empty list, whose first pull request gets number 1; after numbers 1 to 4
    // comes 5.
    const pullRequest: SamplePullRequest = {
      repository,
      number: Math.max(0, ...state.pullRequests.map(({ number }) => number)) + 1,
      title: String(title),
      body: String(body),
      base: String(baseRefName),
      head,
      headRepository,
      state: 'OPEN',
      isDraft: draft === true,
      createdAt: new Date().toISOString(),
    };
    const pullRequests = [...state.pullRequests, pullRequest];
    // Everything since the state was read ran synchronously, so no other request of this process
    // can have changed the file in between.
    writeFileSync(join(this.folder, 'github.json'), JSON.stringify({ ...state, pullRequests }, null, 2));
    return { pullRequest: this.#pullRequest(pullRequest) };
  }
}
