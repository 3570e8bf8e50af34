import type { ReadingPreset, ReadingPresets, ReadingSettings, ThemeMode } from '../../themes';
import { FocusController } from './FocusController';
import type {
  FocusEntryContext,
  FocusEntrySource,
  FocusExitReason,
  FocusSession,
  FocusSource,
  FocusVisitSummary,
  ReadingTarget,
} from './types';

/** What is counted of a visit. None of it tells what was read. */
export interface ReadingReports {
  track(event: string, data?: Record<string, unknown>): void;
  /** Resolves once the visit is recorded. */
  entered(
    place: Pick<FocusSource, 'workSessionId'>,
    target: ReadingTarget,
    source: FocusEntrySource,
    context: FocusEntryContext,
  ): Promise<void>;
  entryFailed(reason: 'secondary-window' | 'unavailable' | 'no-content'): void;
  visitEnded(summary: FocusVisitSummary): void;
  exited(session: FocusSession, reason: FocusExitReason): void;
  settingsOpened(): void;
  settingsChanged(patch: Partial<ReadingSettings>): void;
  /** These two count for the open visit, if there is one. */
  noteSaved(): void;
  noteReplyFinished(): void;
  /** Counts for the time after a visit. */
  notePromptSent(workSessionId: string): void;
}

export interface ReadingPreferences {
  settings: ReadingSettings;
  appMode: ThemeMode;
  /** Undefined while nobody keeps them. */
  presets: ReadingPresets | undefined;
}

/** How the person likes to read. */
export interface ReadingPreferencesStore {
  subscribe(listener: () => void): () => void;
  /** The same object until something changes. */
  get(): ReadingPreferences;
  update(patch: Partial<ReadingSettings>): Promise<void>;
  readonly presets:
    | {
        save(input: { name: string; fallbackBackground: ThemeMode }): Promise<ReadingPreset>;
        apply(input: { id: string }): Promise<unknown>;
        update(input: { id: string }): Promise<unknown>;
        rename(input: { id: string; name: string }): Promise<unknown>;
        remove(input: { id: string }): Promise<unknown>;
      }
    | undefined;
}

/** The program around the reader. The work sessions' `createReadingProgram` makes it of a plugin's SDK. */
export interface ReadingProgram {
  reports: ReadingReports;
  preferences: ReadingPreferencesStore;
  /** The work session that the window shows, and the pane that is active in it. */
  activePlace(): { workSessionId: string; paneId: string | null } | undefined;
  onPlaceChange(listener: () => void): () => void;
  isSecondaryWindow(): boolean;
  openTakeover(input: { sessionId: number }): Promise<void>;
  closeTakeover(): Promise<void>;
  /** Also when somebody else closed it. */
  onTakeoverClosed(listener: () => void): () => void;
  setAvailable(isAvailable: boolean): void;
}

/** A pane that comes to the front so soon after an action of the person is what they wanted. */
const ACTION_MS = 3000;

/** Reading in the whole window: one for each kind of text that a plugin shows. */
export class ReadingService {
  readonly focus: FocusController;
  readonly reports: ReadingReports;
  readonly preferences: ReadingPreferencesStore;
  readonly #program: ReadingProgram;
  readonly #stopFollowing: (() => void)[];
  #isAvailable = false;
  #actedAt = -ACTION_MS;

  constructor(program: ReadingProgram) {
    this.#program = program;
    this.reports = program.reports;
    this.preferences = program.preferences;
    this.focus = new FocusController({
      openTakeover: ({ id }) => program.openTakeover({ sessionId: id }),
      closeTakeover: program.closeTakeover,
      onEnded: (session, reason) => program.reports.exited(session, reason),
    });
    this.focus.subscribe(this.#tellAvailability);
    this.#stopFollowing = [
      program.onPlaceChange(() => {
        this.#leaveWhenElsewhere();
        this.#tellAvailability();
      }),
      program.onTakeoverClosed(() => this.focus.takeoverClosed()),
    ];
  }

  /** What the command would read. */
  get activeSource(): FocusSource | undefined {
    const place = this.#program.activePlace();
    const source = this.focus.source(place?.paneId ?? '');
    return source?.workSessionId === place?.workSessionId ? source : undefined;
  }

  async enter(
    place: Pick<FocusSource, 'workSessionId' | 'paneId'>,
    target: ReadingTarget,
    source: FocusEntrySource,
    context: FocusEntryContext,
  ): Promise<void> {
    await this.reports.entered(place, target, source, context);
    await this.focus.enter(place, target, source);
  }

  /** Leaves the open visit, or begins one in the middle of what the active pane shows. */
  async toggle(): Promise<void> {
    if (this.focus.session) return this.focus.exit('shortcut');
    if (this.#program.isSecondaryWindow()) return this.reports.entryFailed('secondary-window');
    const source = this.activeSource;
    const target = source?.available() ? source.targetNearMiddle() : null;
    if (!source || !target) return this.reports.entryFailed(source ? 'no-content' : 'unavailable');
    return this.enter(source, target, 'shortcut', source.entryContext(target));
  }

  /** The person did something that may open a pane, say with a link of the text. It would be behind the reader. */
  noteAction(): void {
    this.#actedAt = performance.now();
  }

  dispose(): void {
    this.#leave('window-closed');
    for (const stop of this.#stopFollowing) stop();
  }

  #leaveWhenElsewhere(): void {
    const { session } = this.focus;
    const place = this.#program.activePlace();
    if (!session) return;
    if (place?.workSessionId !== session.workSessionId) this.#leave('session-switched');
    else if (place.paneId !== session.paneId && performance.now() - this.#actedAt < ACTION_MS) this.#leave('other');
  }

  #leave(reason: FocusExitReason): void {
    // A reader that stays open can be closed by hand.
    void this.focus.exit(reason).catch(() => {});
  }

  readonly #tellAvailability = (): void => {
    const isAvailable = this.focus.session !== null || this.activeSource?.available() === true;
    if (isAvailable === this.#isAvailable) return;
    this.#isAvailable = isAvailable;
    this.#program.setAvailable(isAvailable);
  };
}
