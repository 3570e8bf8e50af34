import { buildSchema } from 'graphql';

/** As much of GitHub's schema as its command-line tool and the program ask for. It refuses every other question. */
export const schema = buildSchema(`
  scalar GitObjectID
  enum PullRequestState { OPEN CLOSED MERGED }
  enum OrderField { CREATED_AT PUSHED_AT }
  enum Direction { ASC DESC }
  enum Affiliation { OWNER COLLABORATOR ORGANIZATION_MEMBER }
  enum SearchType { ISSUE }
  input Order { field: OrderField!, direction: Direction! }
  input CreatePullRequestInput {
    repositoryId: ID!, baseRefName: String!, headRefName: String!, title: String!, body: String
    draft: Boolean, maintainerCanModify: Boolean, headRepositoryId: ID
  }
  interface Actor { id: ID!, login: String! }
  type User implements Actor { id: ID!, login: String!, name: String, repositories(
    first: Int, after: String, affiliations: [Affiliation], ownerAffiliations: [Affiliation], orderBy: Order
  ): RepositoryConnection! }
  type Ref { name: String! }
  type PageInfo { hasNextPage: Boolean!, endCursor: String }
  type RepositoryConnection { nodes: [Repository]!, pageInfo: PageInfo! }
  interface GitObject { oid: GitObjectID! }
  type Commit implements GitObject { oid: GitObjectID!, associatedPullRequests(first: Int): PullRequestConnection! }
  type PullRequest {
    id: ID!, number: Int!, url: String!, title: String!, body: String, baseRefName: String!, headRefName: String!
    state: PullRequestState!, isDraft: Boolean!, createdAt: String, updatedAt: String, closedAt: String, mergedAt: String
    headRefOid: GitObjectID, mergeCommit: Commit, isCrossRepository: Boolean!, headRepositoryOwner: Actor
  }
  type PullRequestConnection { nodes: [PullRequest]!, totalCount: Int!, pageInfo: PageInfo! }
  type SearchResult { issueCount: Int!, nodes: [PullRequest]!, pageInfo: PageInfo! }
  type Repository {
    id: ID!, name: String!, nameWithOwner: String!, owner: Actor!, description: String, url: String!, pushedAt: String
    isPrivate: Boolean!, isArchived: Boolean!, parent: Repository, defaultBranchRef: Ref, viewerPermission: String
    hasIssuesEnabled: Boolean!, hasWikiEnabled: Boolean!
    mergeCommitAllowed: Boolean!, rebaseMergeAllowed: Boolean!, squashMergeAllowed: Boolean!
    pullRequest(number: Int!): PullRequest
    pullRequests(
      headRefName: String, baseRefName: String, states: [PullRequestState!], first: Int, after: String, orderBy: Order
    ): PullRequestConnection!
    object(oid: GitObjectID): GitObject
  }
  type CreatePullRequestPayload { pullRequest: PullRequest }
  type Query {
    viewer: User!
    repository(owner: String!, name: String!): Repository
    search(query: String!, type: SearchType!, first: Int, after: String): SearchResult!
  }
  type Mutation { createPullRequest(input: CreatePullRequestInput!): CreatePullRequestPayload }
`);
