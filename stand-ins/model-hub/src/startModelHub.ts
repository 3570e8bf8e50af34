import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { filesOf, type SampleFile } from './SampleFile';
import { type SampleModel, sampleModels } from './sampleModels';

/** The recipes name the files by their addresses on the real hub. */
const REAL_HUB = 'https://huggingface.co';
const OWNER = 'vorn-samples';
const COMMIT = '5a'.repeat(20);

export interface RunningModelHub {
  url: string;
  /** The names of the files that were downloaded, in order. */
  downloads: readonly string[];
  close(): void;
}

const recipeIdOf = ({ id }: SampleModel, precision: string) => `${id}--${precision.toLowerCase().replaceAll('_', '-')}`;

/** NVIDIA's two files, as they would list the samples. */
function recipesOf(files: ReadonlyMap<string, SampleFile[]>) {
  const models = sampleModels.map((model) => ({
    id: model.id,
    display_name: `${model.maker}/${model.name}`,
    builder: model.maker,
    summary: model.summary,
    modalities: model.isVision ? ['text', 'image'] : ['text'],
    recipes: model.precisions.map((precision) => ({
      id: recipeIdOf(model, precision),
      hardware: 'geforce-rtx',
      platform: { os: 'linux', execution: 'native' },
      backend: 'llama-cpp',
      precision,
      checkpoint: {
        target: `${REAL_HUB}/${OWNER}/${model.id}/blob/main/${files.get(model.id)?.find(({ path }) => path.includes(precision))?.path}`,
      },
      // On a busy machine a tiny model takes minutes with more than one thread.
      serve: {
        command: `llama-server -hf ${OWNER}/${model.id}:${precision} -c ${model.context} --temp 0.6 --threads 1`,
      },
    })),
  }));
  const recommended = sampleModels.filter(({ isRecommended }) => isRecommended);
  return {
    'catalog.json': { schema_version: 1, models },
    'recommended_catalog.json': {
      recommended_recipes: {
        'geforce-rtx': { chat: recommended.map((model) => ({ recipe: recipeIdOf(model, 'Q4_K_M') })) },
      },
    },
  };
}

/** The model hub and NVIDIA's recipes on one loopback address, with sample models. */
export async function startModelHub({ port = 0 } = {}): Promise<RunningModelHub> {
  const files = new Map(
    sampleModels.map((model) => [model.id, model.precisions.flatMap((precision) => filesOf(model, precision))]),
  );
  const recipes: Record<string, unknown> = recipesOf(files);
  const downloads: string[] = [];

  /** What is answered as JSON; nothing where there is no such thing. */
  async function answerTo(path: string): Promise<unknown> {
    const [, recipe] = /^\/recipes\/([\w.]+)$/.exec(path) ?? [];
    if (recipe) return recipes[recipe];
    const [, id = '', question] = new RegExp(`^/api/models/${OWNER}/([^/]+)/(revision|tree)/[^/]+$`).exec(path) ?? [];
    const listed = files.get(id);
    if (question === 'revision') return listed && { sha: COMMIT };
    if (question !== 'tree' || !listed) return undefined;
    const entries = listed.map(async (file) => {
      const { path: name, size } = file;
      return { type: 'file', path: name, size, lfs: { oid: await file.digest(), size } };
    });
    return Promise.all(entries);
  }

  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://127.0.0.1');
    const [, id = '', name] = new RegExp(`^/${OWNER}/([^/]+)/resolve/[^/]+/([^/]+)$`).exec(pathname) ?? [];
    const file = files.get(id)?.find(({ path }) => path === name);
    if (file) {
      downloads.push(file.path);
      response.writeHead(200, { 'content-type': 'application/octet-stream' });
      // Whoever cancels a download leaves.
      pipeline(file.send(), response).catch(() => {});
      return;
    }
    void answerTo(decodeURIComponent(pathname)).then((answer) => {
      response.writeHead(answer === undefined ? 404 : 200, { 'content-type': 'application/json' });
      response.end(JSON.stringify(answer ?? { error: 'Nothing is served here.' }));
    });
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  // Before somebody opens the catalog, which tells the digests of all files.
  void readDigests([...files.values()].flat());
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    downloads,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

async function readDigests(files: readonly SampleFile[]): Promise<void> {
  for (const file of files) await file.digest();
}
