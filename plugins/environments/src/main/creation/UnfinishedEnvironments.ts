import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { hostServicesOf, type KvStore, messageOf, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';
import type { CondaOperations, EnvTarget } from '../bridge/condaOperations';

const UnfinishedEnvironment = z.object({
  name: z.string().optional(),
  prefix: z.string().optional(),
  begunAt: z.number(),
});
export type UnfinishedEnvironment = z.infer<typeof UnfinishedEnvironment>;

const metaFolderOf = (prefix: string) => join(prefix, 'conda-meta');
const bornAt = (path: string) => statSync(path, { throwIfNoEntry: false })?.birthtimeMs ?? 0;

/** Notes what is being made until it is done: half an environment looks like a whole one. */
export class UnfinishedEnvironments {
  readonly #sdk: PluginSdk;
  readonly #conda: Pick<CondaOperations, 'list' | 'remove'>;
  readonly #store: KvStore<{ environments: UnfinishedEnvironment[] }>;

  constructor(sdk: PluginSdk, conda: Pick<CondaOperations, 'list' | 'remove'>) {
    this.#sdk = sdk;
    this.#conda = conda;
    this.#store = openRepairedStore(hostServicesOf(sdk).storage, {
      namespace: 'unfinished-environments',
      fields: { environments: z.array(UnfinishedEnvironment) },
      defaults: { environments: [] },
    });
  }

  begin({ name, prefix }: EnvTarget): UnfinishedEnvironment {
    const environment = { ...(name && { name }), ...(prefix && { prefix }), begunAt: Date.now() };
    this.#save([...this.#store.get('environments'), environment]);
    return environment;
  }

  /** It is whole, and so is what an earlier run left half made in its place. */
  finish({ name, prefix }: UnfinishedEnvironment): void {
    this.#save(this.#store.get('environments').filter((other) => other.name !== name || other.prefix !== prefix));
  }

  /** It is gone, or the person knows of it. */
  settle({ begunAt }: UnfinishedEnvironment): void {
    this.#save(this.#store.get('environments').filter((other) => other.begunAt !== begunAt));
  }

  /** What cannot be removed now is told of after the next start. */
  async remove(environment: UnfinishedEnvironment): Promise<void> {
    try {
      const prefix = await this.#find(environment);
      if (prefix !== undefined) await this.#conda.remove({ prefix });
      this.settle(environment);
    } catch (error) {
      this.#sdk.logger.warn(`Half an environment could not be removed: ${messageOf(error)}`);
    }
  }

  /** Tells of what an earlier run left, until the person has seen it. They may have finished it themselves. */
  async tellLeftOver(): Promise<void> {
    for (const environment of this.#store.get('environments')) {
      const prefix = await this.#find(environment);
      if (prefix === undefined) this.settle(environment);
      else this.#tell(environment, prefix);
    }
  }

  #tell(environment: UnfinishedEnvironment, prefix: string): void {
    const { domainObjects, logger } = this.#sdk;
    const notice = {
      id: `unfinished-${environment.begunAt}`,
      level: 'warning',
      title: `The conda environment "${environment.name ?? prefix}" may be incomplete`,
      description: `Vorn ended while it was being made in ${prefix}. Unless you have finished it since, delete it and make it again.`,
    } as const;
    domainObjects.track(notificationsObject, {
      added: (notifications) =>
        void notifications.methods.post(notice).then(
          (id) => notifications.subscribe(({ notices }) => notices[id] ?? this.settle(environment)),
          (error: unknown) => logger.warn(`${notice.title}. ${notice.description}`, error),
        ),
    });
  }

  /** The folder that it was given. One of the same name that was there before is another one. */
  async #find({ name, prefix, begunAt }: UnfinishedEnvironment): Promise<string | undefined> {
    if (prefix !== undefined) return existsSync(metaFolderOf(prefix)) ? prefix : undefined;
    const isMeant = (environment: EnvTarget & { prefix: string }) =>
      environment.name === name && bornAt(metaFolderOf(environment.prefix)) >= begunAt;
    return (await this.#conda.list()).find(isMeant)?.prefix;
  }

  /** An environment is made also where this cannot be noted. */
  #save(environments: UnfinishedEnvironment[]): void {
    try {
      this.#store.set({ environments });
    } catch (error) {
      this.#sdk.logger.warn(`Could not note which environment is being made: ${messageOf(error)}`);
    }
  }
}
