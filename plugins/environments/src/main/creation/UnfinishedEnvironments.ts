import { statSync } from 'node:fs';
import { join } from 'node:path';
import { hostServicesOf, type KvStore, messageOf, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';
import type { CondaOperations, EnvTarget } from '../bridge/condaOperations';

const UnfinishedEnvironment = z.object({
  name: z.string().optional(),
  prefix: z.string().optional(),
  begunAt: z.number(),
  /** When the folder in which it was found was made. One that takes its place later is another one. */
  bornAt: z.number().optional(),
});
export type UnfinishedEnvironment = z.infer<typeof UnfinishedEnvironment>;

const noticeOf = ({ begunAt }: UnfinishedEnvironment) => `unfinished-${begunAt}`;

/** Undefined also where it cannot be read, as on a network drive that is gone. */
function birthOf(prefix: string): number | undefined {
  try {
    return statSync(join(prefix, 'conda-meta')).birthtimeMs;
  } catch {
    return undefined;
  }
}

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

  /** It is whole, and so is what was noted in its place before and never found. */
  finish({ name, prefix }: UnfinishedEnvironment): void {
    const isInPlace = (other: UnfinishedEnvironment) =>
      other.name === name && other.prefix === prefix && other.bornAt === undefined;
    this.#save(this.#store.get('environments').filter((other) => !isInPlace(other)));
  }

  /** It is gone, or the person knows of it. */
  settle({ begunAt }: UnfinishedEnvironment): void {
    this.#save(this.#store.get('environments').filter((other) => other.begunAt !== begunAt));
  }

  /** Those that were deleted are forgotten, and their notices go. What was made in their place is whole. */
  forgetDeleted(): void {
    for (const environment of this.#store.get('environments')) {
      const { prefix, bornAt } = environment;
      if (prefix === undefined || bornAt === undefined || birthOf(prefix) === bornAt) continue;
      this.settle(environment);
      const notifications = this.#sdk.domainObjects.get(notificationsObject);
      void notifications?.methods.dismiss({ id: noticeOf(environment) }).catch(() => {});
    }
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
      id: noticeOf(environment),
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
  async #find(environment: UnfinishedEnvironment): Promise<string | undefined> {
    const { name, begunAt, bornAt } = environment;
    const isMeant = (other: EnvTarget & { prefix: string }) =>
      other.name === name && (birthOf(other.prefix) ?? 0) >= begunAt;
    const prefix = environment.prefix ?? (await this.#conda.list()).find(isMeant)?.prefix;
    const birth = prefix === undefined ? undefined : birthOf(prefix);
    if (birth === undefined || (bornAt !== undefined && birth !== bornAt)) return undefined;
    const found = { ...environment, prefix, bornAt: birth };
    this.#save(this.#store.get('environments').map((other) => (other.begunAt === begunAt ? found : other)));
    return prefix;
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
