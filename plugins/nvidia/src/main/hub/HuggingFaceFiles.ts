/*
 * Finds the size and SHA-256 of files on the model hub. A lookup first turns the revision into a
 * commit, then lists the file's folder at that commit and picks the entry. Answers are shared by
 * address, so several files of one folder cost one listing. Requests beyond the limit wait in a
 * queue.
 */
import { anySignal } from '@vorn/kernel';
import { MODEL_HUB_URL } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import { encodeSegments, type HubFileRef } from './hubAddresses';

const Commit = z.string().regex(/^[\da-f]{40}$/);
const Revision = z.object({ sha: Commit });
/**
 * `lfs` is optional because folders and files outside large file storage are listed too. They pass
 * the schema, but `fileInfo` treats them as not available.
 */
const Listing = z.array(
  z.object({
    type: z.string(),
    path: z.string(),
    lfs: z.object({ oid: z.string().regex(/^[\da-f]{64}$/), size: z.int().positive() }).optional(),
  }),
);

export interface HubFileInfo {
  /** With the commit that its revision means now. */
  ref: HubFileRef;
  sizeBytes: number;
  sha256: string;
}

interface HubOptions {
  fetch: typeof fetch;
  baseUrl?: string | undefined;
  maxConcurrent?: number;
  requestTimeoutMs?: number;
}

/** Asks the model hub for the sizes and digests of files. */
export class HuggingFaceFiles {
  readonly #options: Required<Omit<HubOptions, 'baseUrl'>> & { baseUrl: string };
  /** What was asked already, by address. */
  readonly #answers = new Map<string, Promise<unknown>>();
  /**
   * Callers held back by the limit, oldest first; calling an entry lets its owner go on.
   */
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor({ baseUrl = MODEL_HUB_URL, maxConcurrent = 6, requestTimeoutMs = 15_000, ...options }: HubOptions) {
    this.#options = { baseUrl, maxConcurrent, requestTimeoutMs, ...options };
  }

  /** The commit that a branch or a tag stands for. */
  async resolveRevision(repo: string, revision: string, signal?: AbortSignal): Promise<string> {
    if (Commit.safeParse(revision).success) return revision;
    const path = `api/models/${repo}/revision/${encodeURIComponent(revision)}`;
    return (await this.#askOnce(path, Revision, signal)).sha;
  }

  async fileInfo({ repo, revision, path }: HubFileRef, signal?: AbortSignal): Promise<HubFileInfo> {
    const commit = await this.resolveRevision(repo, revision, signal);
    // For `a b/x.gguf` this is `/a%20b`; a file at the root adds nothing and the root is listed.
    const folder = path.includes('/') ? `/${encodeSegments(path.slice(0, path.lastIndexOf('/')))}` : '';
    const listing = await this.#askOnce(`api/models/${repo}/tree/${commit}${folder}`, Listing, signal);
    const file = listing.find((entry) => entry.type === 'file' && entry.path === path)?.lfs;
    if (!file) throw new Error(`${repo}/${path} is not available on Hugging Face.`);
    return { ref: { repo, revision: commit, path }, sizeBytes: file.size, sha256: file.oid };
  }

  #askOnce<Schema extends z.ZodType>(path: string, schema: Schema, signal?: AbortSignal): Promise<z.output<Schema>> {
    const known = this.#answers.get(path) as Promise<z.output<Schema>> | undefined;
    if (known) return known;
    const answer = this.#inTurn(async () => schema.parse(await this.#ask(path, signal)));
    // Stored before it settles, so that callers at the same moment share one request. A failed
    // answer is dropped again, and the next call asks anew.
    this.#answers.set(path, answer);
    answer.catch(() => this.#answers.delete(path));
    return answer;
  }

  async #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    // A caller that has waited does not raise the count, because it takes over the place of the
    // one that finished.
    if (this.#running >= this.#options.maxConcurrent) await new Promise<void>((goOn) => this.#waiting.push(goOn));
    else this.#running += 1;
    try {
      return await work();
    } finally {
      const next = this.#waiting.shift();
      // The place is handed on with the count unchanged. Lowering it first would let a newcomer in
      // ahead of the waiting one and past the limit.
      if (next) next();
      else this.#running -= 1;
    }
  }

  async #ask(path: string, signal?: AbortSignal): Promise<unknown> {
    const { fetch, baseUrl, requestTimeoutMs } = this.#options;
    const url = new URL(baseUrl + path);
    // The timeout starts here, after the wait in the queue, so a long queue does not use it up.
    const response = await fetch(url, { signal: anySignal(signal, AbortSignal.timeout(requestTimeoutMs)) });
    if (!response.ok) {
      // The unread body is given up so that it does not hold on to the connection.
      await response.body?.cancel();
      throw new Error(`Hugging Face returned HTTP ${response.status} for ${url.pathname}.`);
    }
    return response.json();
  }
}
