/*
 * Runs the catalog service and the download manager against a real web server on the loopback
 * address and real temporary folders. `startCatalog` derives the catalog's sizes and digests from
 * the files it is given, and `openDownloads` puts a download manager in front of that catalog. The
 * tests then change what is served, hold answers back or damage files on disk. They judge the
 * outcome by the final state, by what lies in the models folder and by the names the server was
 * asked for.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { expect, it, onTestFinished, test, vi } from 'vitest';
import type { CatalogFile, CatalogQuantization, HardwareProfile, ModelDownload } from '../../contracts';
import type { AddedModel } from '../models/LocalModelRegistry';
import { temporaryFolder } from '../testing/runLocalInference';
import { CatalogDownloadManager } from './CatalogDownloadManager';
import { managedDownloadLayout, safeFileStem } from './managedDownloadLayout';
import { ModelCatalogService } from './ModelCatalogService';

const GIB = 2 ** 30;

/** A web server with files, and a catalog of one model that consists of them. */
async function startCatalog(files: Record<string, Buffer>) {
  // A copy, so that a test can swap or delete what is served while the catalog still promises the
  // size and digest of the original.
  const served = { ...files };
  const asked: string[] = [];
  // Read anew at each request, so `holdBack` affects only requests that come after it. Until then
  // answers end at once.
  let hold = Promise.resolve();
  const server = createServer((request, response) => {
    const name = basename(request.url ?? '');
    asked.push(name);
    const content = served[name];
    if (!content) return void response.writeHead(404).end();
    // Ten bytes go out before the wait, so a held download has visibly begun.
    response.write(content.subarray(0, 10));
    void hold.then(() => response.end(content.subarray(10)));
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  onTestFinished(() => {
    // `close` alone lets open connections finish, and an answer that is held back would not.
    server.closeAllConnections();
    server.close();
  });
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The first entry becomes the main file and the others its shards, so the order of the keys
  // matters.
  const [main, ...others] = Object.entries(files).map(([name, content]) => ({
    name,
    sizeBytes: content.length,
    // Some catalogs write digests in capitals.
    sha256: createHash('sha256').update(content).digest('hex').toUpperCase(),
  }));
  const { name: fileName, ...facts } = main!;
  const quantization: CatalogQuantization = {
    id: 'q4',
    method: 'Q4_K_M',
    ...facts,
    fileName,
    files: others.map((file): CatalogFile => ({ role: 'shard', ...file })),
  };
  // Both forms share their files and differ in id and method, and the fit test needs `q4` to fit
  // and `f16` not to. At two bytes a parameter, 8e9 parameters take 16e9 bytes, about 14.9 of the
  // 16 GiB below.
  const model = {
    id: 'm',
    name: 'My: Model',
    description: '',
    numParameters: 8e9,
    modelType: '',
    publisher: 'Maker',
    libraryName: '',
    license: '',
    contextWindowSize: 0,
    quantizations: [quantization, { ...quantization, id: 'f16', method: 'F16' }],
  };
  const hardware: HardwareProfile = {
    name: '',
    kind: 'system-memory',
    accelerator: 'cpu',
    memoryTotalBytes: 16 * GIB,
    systemMemoryTotalBytes: 16 * GIB,
    memoryBandwidthGBps: 50,
  };
  const source = {
    access: () => ({ status: 'signed-in' as const, accountKey: '' }),
    list: () => ({ models: [model], total: 1 }) as never,
    // The service passes no `file` for the main one, hence the fallback to its name.
    downloadUrl: (_request: unknown, _signal: unknown, file?: CatalogFile) => `${address}/${file?.name ?? fileName}`,
  };
  const catalogs = new ModelCatalogService({
    // A missing key means the only catalog here. Another key gives undefined, which the service
    // turns into an error.
    resolve: (key = 'acme/models') => (key === 'acme/models' ? { key, source } : undefined),
    hardwareProfile: async () => hardware,
  });
  return {
    catalogs,
    served,
    asked,
    /** The files end only after this has been called. */
    holdBack() {
      let release = () => {};
      // A promise runs its function at once, so `release` is already the real one when it is
      // returned.
      hold = new Promise((resolve) => (release = resolve));
      return release;
    },
  };
}

function openDownloads(catalogs: ModelCatalogService, addModel = async (_model: AddedModel) => {}) {
  const modelsFolder = join(temporaryFolder(), 'models');
  const changes: ModelDownload[] = [];
  const added: AddedModel[] = [];
  const downloads = new CatalogDownloadManager({
    modelsFolder,
    fetch,
    resolveArtifact: (request) => catalogs.resolveArtifact(request),
    resolveDownloadUrl: (artifact, signal, file) => catalogs.downloadUrl(artifact, signal, file),
    async addModel(model) {
      // Noted before `addModel` runs, so a model whose adding fails is listed here too.
      added.push(model);
      await addModel(model);
    },
    emit: (download) => void changes.push(download),
    logger: { warn() {}, error() {} },
  });
  const request = { modelId: 'm', quantizationId: 'q4' };
  return {
    downloads,
    modelsFolder,
    changes,
    added,
    request,
    /** Downloads the model and answers how that ended. */
    async run(): Promise<ModelDownload> {
      await downloads.start(request);
      // `start` does not wait for the end of the download, so the state is polled: an error makes
      // `waitFor` try again.
      return vi.waitFor(() => {
        const [state] = downloads.list();
        if (state?.status === 'downloading' || !state) throw new Error('It still runs.');
        return state;
      });
    },
  };
}

/**
 * Starts like a GGUF file and is padded to 2000 bytes whatever the text, so two such files differ
 * in their digest but not in size.
 */
const gguf = (text: string) => Buffer.from(`GGUF${text}`.padEnd(2000, '.'));

it('downloads only what is missing or damaged, and tells 100 % when the model can be used', async () => {
  const parts = { 'm-1.gguf': gguf('one'), 'm-2.gguf': gguf('two'), 'm-3.gguf': gguf('three') };
  const { catalogs, asked } = await startCatalog(parts);
  // This runs while the model is being added: all bytes are there, yet 100 % must not have been
  // told.
  const { run, added, changes, modelsFolder } = openDownloads(catalogs, async () => {
    expect(changes.at(-1)).toMatchObject({ status: 'downloading', percentage: 99 });
  });
  expect(await run()).toMatchObject({ status: 'completed', transferredBytes: 6000, percentage: 100 });
  const [model] = added;
  expect(model).toMatchObject({ name: 'My: Model (Q4_K_M)', managedFile: true, sizeBytes: 6000 });
  const folder = dirname(model!.path);
  // The colon and the space each become a hyphen, and the two are then merged into one. The 16 hex
  // digits come from the ids of model and quantization.
  expect(basename(folder)).toMatch(/^My-Model_Q4_K_M_[\da-f]{16}$/);

  // Same size and same opening bytes as the right file, so only the digest gives it away.
  writeFileSync(join(folder, 'm-2.gguf'), gguf('damaged'));
  asked.length = 0;
  expect(await run()).toMatchObject({ status: 'completed' });
  expect(asked).toEqual(['m-2.gguf']);
  expect(readFileSync(join(folder, 'm-2.gguf'))).toEqual(parts['m-2.gguf']);
  // The second run has to find the folder of the first, not make another.
  expect(readdirSync(modelsFolder)).toHaveLength(1);
});

// The catalog keeps promising the original 2000 bytes. The rows send 2001 bytes, 1999 bytes, 2000
// wrong ones, and a 404.
test.each([
  [
    'has one byte more',
    Buffer.concat([gguf('one'), Buffer.from('!')]),
    'The downloaded model failed its integrity check.',
  ],
  ['ends too early', gguf('one').subarray(0, 1999), 'The downloaded model failed its integrity check.'],
  ['holds something else', gguf('two'), 'The downloaded model failed its integrity check.'],
  ['is not there', undefined, 'The model file could not be downloaded.'],
])('nothing is left of a file that %s', async (_, content, error) => {
  const { catalogs, served } = await startCatalog({ 'm.gguf': gguf('one') });
  if (content) served['m.gguf'] = content;
  else delete served['m.gguf'];
  const { run, modelsFolder, added } = openDownloads(catalogs);
  expect(await run()).toMatchObject({ status: 'failed', error });
  expect([readdirSync(modelsFolder), added]).toEqual([[], []]);
});

it('refuses a file that is no model, although it is what was promised', async () => {
  // Size and digest are computed from this very text, so they match, and only the look at the GGUF
  // header can refuse it.
  const { catalogs } = await startCatalog({ 'm.gguf': Buffer.from('A text, and no model.') });
  expect(await openDownloads(catalogs).run()).toMatchObject({
    error: 'The downloaded file is not a valid GGUF model.',
  });
});

it('can be cancelled, and starts nothing twice', async () => {
  const { catalogs, holdBack, asked } = await startCatalog({ 'm.gguf': gguf('one') });
  const release = holdBack();
  const { downloads, request, modelsFolder, run } = openDownloads(catalogs);
  // Two starts at the same time must share one download, which the single request in `asked`
  // proves.
  await Promise.all([downloads.start(request), downloads.start(request)]);
  // Makes sure that the cancelling hits a transfer under way, not one that has yet to begin.
  await vi.waitFor(() => expect(downloads.list()[0]?.transferredBytes).toBe(10));
  expect(downloads.cancel(request).status).toBe('cancelling');
  await vi.waitFor(() => expect(downloads.list()[0]?.status).toBe('cancelled'));
  expect([readdirSync(modelsFolder), asked]).toEqual([[], ['m.gguf']]);
  // Without this the next run would be held back as well, as `hold` would still be pending.
  release();
  expect(await run()).toMatchObject({ status: 'completed' });
});

it('removes the file of a model that could not be added', async () => {
  const { catalogs } = await startCatalog({ 'm.gguf': gguf('one') });
  const { run, modelsFolder } = openDownloads(catalogs, () => Promise.reject(new Error('No.')));
  expect(await run()).toMatchObject({ status: 'failed', error: 'The model could not be downloaded.' });
  expect(readdirSync(modelsFolder)).toEqual([]);
});

// A single file lies directly in the models folder, several lie in a folder of their own, and
// leftovers must be recognised in both places.
test.each([
  ['one file', { 'm.gguf': gguf('one') }],
  ['several files', { 'm-1.gguf': gguf('one'), 'm-2.gguf': gguf('two') }],
])(
  'removes what an earlier run left half done of a model of %s, and no download of another program',
  async (_, files) => {
    const { catalogs } = await startCatalog(files);
    const { request, modelsFolder, downloads } = openDownloads(catalogs);
    const layout = managedDownloadLayout(modelsFolder, await catalogs.resolveArtifact(request));
    const left = `${layout.files[0].path}.part`;
    // Neither path has the underscore and 16 hex digits that mark a managed download.
    const others = [join(modelsFolder, 'x.gguf.part'), join(modelsFolder, 'others', 'm.gguf.part')];
    for (const path of [left, ...others]) {
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, '');
    }
    await downloads.initialize();
    expect([left, ...others].filter(existsSync)).toEqual(others);
  },
);

it('refuses what does not fit, and what is not offered', async () => {
  const { catalogs } = await startCatalog({ 'm.gguf': gguf('one') });
  const resolve = (quantizationId: string, source?: string) =>
    catalogs.resolveArtifact({ modelId: 'm', quantizationId, ...(source && { source }) });
  await expect(resolve('f16')).rejects.toThrow('This model quantization does not fit on this machine.');
  // The id is missing from the remembered list, so the service asks the catalog once more before
  // it gives up.
  await expect(resolve('q5')).rejects.toThrow('The selected model quantization is no longer available.');
  await expect(resolve('q4', 'other/models')).rejects.toThrow('This model catalog is unavailable.');
});

// In the second row the last three characters become one hyphen, and trimming dots and hyphens
// leaves nothing, so the fallback is used. In the third a character takes three bytes: two make 6,
// a third would make 9 and exceed 7.
test.each([
  ['Qwen3 8B: Instruct/Chat', 96, 'Qwen3-8B-Instruct-Chat'],
  ['..?/ ', 96, 'model'],
  ['模型模型', 7, '模型'],
])('%j becomes a part of a file name', (text, limit, stem) => {
  expect(safeFileStem(text, 'model', limit)).toBe(stem);
});
