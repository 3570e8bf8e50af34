/*
 * Keeps the preferences as one JSON record, read once when the store is made and written back
 * whole at each change. Getters check what the record holds and fall back when it is missing or of
 * the wrong kind, so a file edited by hand cannot bring in an unknown value. Setters share one
 * saving step. The data-collection choice also has listeners that may take time, so its changes
 * wait for their turn.
 */
import { randomUUID } from 'node:crypto';
import { createQueue } from '@vorn/kernel';
import { isLogLevel, type LogLevel } from '../logger';
import { readStoreFile, type JsonRecord, type StoreWarning, writeStoreFile } from './storeFiles';

export type ThemeSource = 'system' | 'light' | 'dark';
export type ReleaseTrack = 'preview' | 'stable';

const isThemeSource = (value: unknown): value is ThemeSource => ['system', 'light', 'dark'].includes(value as string);
export const isReleaseTrack = (value: unknown): value is ReleaseTrack =>
  ['preview', 'stable'].includes(value as string);

type DataCollectionListener = (allowed: boolean) => void | Promise<void>;

/** The few preferences that the main process needs before any plugin runs. */
export class PreferencesStore {
  readonly #file: string;
  readonly #forceDataCollectionOff: boolean;
  readonly #listeners = new Set<DataCollectionListener>();
  #record: JsonRecord;
  /** Puts changes of the data-collection choice in order, so that listeners hear them as the person made them. */
  readonly #inTurn = createQueue();

  constructor(file: string, warn: StoreWarning, { forceDataCollectionOff = false } = {}) {
    this.#file = file;
    this.#forceDataCollectionOff = forceDataCollectionOff;
    this.#record = readStoreFile(file, warn);
  }

  get themeSource(): ThemeSource | undefined {
    return isThemeSource(this.#record.themeSource) ? this.#record.themeSource : undefined;
  }

  setThemeSource(themeSource: ThemeSource): void {
    this.#save({ themeSource });
  }

  /** What the person chose. */
  get dataCollectionChoice(): boolean {
    return typeof this.#record.allowDataCollection === 'boolean' ? this.#record.allowDataCollection : true;
  }

  /** What holds: the person's choice, unless data collection is forced off. */
  get allowDataCollection(): boolean {
    // Forcing it off leaves the saved choice as it is, so the two getters may differ.
    return !this.#forceDataCollectionOff && this.dataCollectionChoice;
  }

  setAllowDataCollection(allowed: boolean): Promise<void> {
    return this.#inTurn(() => this.#applyChoice(allowed));
  }

  /**
   * The listener hears later changes only, not the present value. The function returned takes it
   * off again.
   */
  onDidChangeAllowDataCollection(listener: DataCollectionListener): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  getReleaseTrack(fallback: ReleaseTrack): ReleaseTrack {
    return isReleaseTrack(this.#record.releaseTrack) ? this.#record.releaseTrack : fallback;
  }

  setReleaseTrack(releaseTrack: ReleaseTrack): void {
    // Types don't hold at run time. An unknown track would be saved, but then read as the
    // fallback.
    if (!isReleaseTrack(releaseTrack)) throw new Error(`Unknown release track "${String(releaseTrack)}".`);
    this.#save({ releaseTrack });
  }

  getLogLevel(): LogLevel {
    return isLogLevel(this.#record.logLevel) ? this.#record.logLevel : 'info';
  }

  setLogLevel(logLevel: LogLevel): void {
    if (!isLogLevel(logLevel)) throw new Error(`Unknown log level "${String(logLevel)}".`);
    this.#save({ logLevel });
  }

  getInstallationId(): string {
    const { installationId } = this.#record;
    // An empty id counts as none.
    if (typeof installationId === 'string' && installationId !== '') return installationId;
    const created = randomUUID();
    try {
      // The first call writes the new id, so that later starts find it. If that fails, the id
      // stands in the record in memory, and the next save that succeeds writes it along.
      this.#save({ installationId: created });
    } catch {
      // The program starts also where nothing can be saved, with an id for this run.
      this.#record = { ...this.#record, installationId: created };
    }
    return created;
  }

  #save(change: JsonRecord): void {
    const record = { ...this.#record, ...change };
    // The file comes first: when writing throws, the record in memory stays the old one and still
    // agrees with the disk.
    writeStoreFile(this.#file, record);
    this.#record = record;
  }

  async #applyChoice(allowed: boolean): Promise<void> {
    try {
      this.#save({ allowDataCollection: allowed });
    } catch (cause) {
      throw new Error('Could not save data collection preference. Retry the change.', { cause });
    }
    // Read after saving, and not taken from `allowed`: where collection is forced off, listeners
    // hear false even for a choice of true.
    const effective = this.allowDataCollection;
    // The async wrapper turns a listener's direct throw into a rejection, so the others are still
    // called. All are waited for before failures are reported together, and the choice stays
    // saved.
    const results = await Promise.allSettled([...this.#listeners].map(async (listener) => listener(effective)));
    const failures = results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []));
    if (failures.length > 0) {
      throw new AggregateError(
        failures,
        'Could not apply data collection preference to all services. Retry the change.',
      );
    }
  }
}
