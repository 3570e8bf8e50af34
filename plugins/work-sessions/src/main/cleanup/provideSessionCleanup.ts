/*
 * Runs a pass over the work sessions at an interval and whenever one is requested, and archives or
 * deletes those the rules decide on. A pass first notes which sessions are in use, then decides
 * session by session from the stored settings and carries each decision out before the next one.
 * Subscriptions to sessions and chats feed the memory of last use and of restored sessions, which
 * the rules and the eligibility check read. A decision to delete also has to get past saved items,
 * work in the folder and a second decision taken just before the removal.
 */
import { type DisposableStore, type PluginSdk, provideFromStore } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  type CleanupRule,
  createCleanupService,
  DAY_MS,
  findBusySessions,
  findSessionsInUse,
  INACTIVE_CLEANUP_RULE,
  mergeCleanupSettings,
  savedItemsObject,
  type SessionCleanupSettings,
  sessionCleanupObject,
  sessionCleanupRulePoint,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
} from '../../contracts';
import { openStore } from '../storage/stores';
import { mayHoldWork } from '../work-sessions/isolation';
import { CleanupMemory } from './CleanupMemory';
import { type CleanupDecision, decideCleanup } from './decideCleanup';

const CHECK_MS = 60_000;
/** How long a folder with work in it is not looked at again, unless its session changes. */
const WORK_HOLDS_MS = 3_600_000;

/** Archives and deletes the sessions of which the rules say that they are done. */
export function provideSessionCleanup(sdk: PluginSdk): void {
  const { domainObjects, extensions, logger } = sdk;
  const store = openStore(sdk, 'session-cleanup');
  const memory = new CleanupMemory(store);
  // By session id, and only for folders in which work was found. An entry counts only as long as
  // the session's directory and updatedAt are still the same.
  const foldersWithWork = new Map<string, { directory: string; updatedAt: number; checkedAt: number }>();
  // The days come from a function, so the registered rule reads the stored setting at each
  // evaluation, while a preview can put in its own. With 7 days, a session last used 8 days ago
  // matches, and one used exactly 7 days ago does not yet.
  const inactiveRule = (inactiveDays: () => number): CleanupRule => ({
    evaluate: ({ workSession, now }) =>
      now - memory.lastUsedAt(workSession) > inactiveDays() * DAY_MS
        ? { verdict: 'match', reason: `inactive:${workSession.updatedAt}` }
        : null,
  });

  const stored = provideFromStore(sdk, sessionCleanupObject, store, () => ({
    update(patch) {
      const settings = mergeCleanupSettings(stored.state, patch);
      stored.save(settings);
      foldersWithWork.clear();
      service.requestPass();
      return settings;
    },
    preview(patch) {
      // Counts without looking into folders, so the number can be higher than what a pass then
      // deletes.
      const decide = createDecider(mergeCleanupSettings(stored.state, patch));
      return { deleteCount: listSessions().filter((session) => decide(session)?.action === 'delete').length };
    },
  }));
  extensions.implement(
    workSessionsPlugin.sessionCleanupRules.inactive,
    inactiveRule(() => stored.state.inactiveDays),
  );

  const listSessions = () => domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];

  /** What people saved from a session would go with it. */
  const hasSavedItems = ({ id }: WorkSession) =>
    domainObjects
      .get(savedItemsObject)
      ?.getState()
      .items.some(({ workSessionId }) => workSessionId === id) ?? false;

  /** Which sessions the rules may speak of, as everything is now. */
  function findEligible(): (session: WorkSession) => boolean {
    // The chats are read once here, so a predicate must not be kept over an await: it would judge
    // by chats that have changed since.
    const isBusy = findBusySessions(domainObjects.get(chatsObject)?.getState().chats ?? {});
    return (session) => !session.archived && !session.pinned && !memory.isRestored(session.id) && !isBusy(session);
  }

  /** What the settings make of each session, as everything is now. */
  function createDecider(settings: SessionCleanupSettings): (session: WorkSession) => CleanupDecision | undefined {
    const isEligible = findEligible();
    // The inactive rule is replaced by one that reads the settings given here. Otherwise a preview
    // of 3 days would still count by the stored number of days.
    const rules = extensions
      .list(sessionCleanupRulePoint)
      .map((rule) =>
        rule.key === INACTIVE_CLEANUP_RULE
          ? { ...rule, implementation: inactiveRule(() => settings.inactiveDays) }
          : rule,
      );
    const onFailure = (rule: string, error: unknown) => logger.warn(`Session cleanup rule ${rule} failed`, error);
    return (workSession) => {
      if (!isEligible(workSession)) return undefined;
      const input = { workSession, now: Date.now(), userActivityAt: memory.userActivityAt(workSession) };
      const decision = decideCleanup(rules, settings, input, onFailure);
      // A session with saved items is left as it is, not archived instead.
      return decision?.action === 'delete' && hasSavedItems(workSession) ? undefined : decision;
    };
  }

  // True keeps the session from being deleted. A folder found to hold work at 12:00 is not asked
  // about at 12:59, but is again at 13:00. An answer of no work is not remembered, as the deletion
  // must rest on a fresh one.
  async function holdsWork({ id, directory, workspaceId, updatedAt }: WorkSession): Promise<boolean> {
    if (directory === null) return false;
    const known = foldersWithWork.get(id);
    const isSame = known?.directory === directory && known.updatedAt === updatedAt;
    if (isSame && Date.now() - known.checkedAt < WORK_HOLDS_MS) return true;
    const hasWork = await mayHoldWork(sdk, { directory, workspaceId });
    if (hasWork) foldersWithWork.set(id, { directory, updatedAt, checkedAt: Date.now() });
    else foldersWithWork.delete(id);
    return hasWork;
  }

  async function carryOut(session: WorkSession, { action, reason }: CleanupDecision): Promise<void> {
    if (action === 'delete' && (await holdsWork(session))) return;
    // Much may have changed while git was asked.
    const sessions = domainObjects.get(workSessionsObject);
    const current = sessions?.lookup(session.id);
    // Decides again on the session as it is now. One renamed in the meantime may no longer count
    // as inactive, and a decision that turned from delete to archive is left to a later pass.
    if (!service.isRunning || !current || createDecider(stored.state)(current)?.action !== action) return;
    if (action === 'delete') await sessions?.methods.remove({ id: session.id, removeCopy: false });
    else await sessions?.methods.setArchived({ id: session.id, archived: true });
    const done = action === 'delete' ? 'Deleted' : 'Archived';
    logger.info(`${done} work session ${session.id} automatically (${reason})`);
  }

  async function runPass(): Promise<void> {
    const now = Date.now();
    // Has to come before the decisions, because the inactive rule reads the last use from this
    // memory.
    memory.noteInUse(listSessions().filter(findSessionsInUse(sdk, now)), now);
    const eligible = listSessions().filter(findEligible());
    const decide = createDecider(stored.state);
    for (const session of eligible) {
      if (!service.isRunning) break;
      const decision = decide(session);
      if (!decision) continue;
      // A failure is logged for its session alone, and the loop goes on with the next.
      await carryOut(session, decision).catch((error: unknown) =>
        logger.warn(`Could not ${decision.action} work session ${session.id} automatically`, error),
      );
    }
    // Read again after the loop, so that the sessions just deleted no longer count as known and
    // their folder entries go too.
    const known = new Set(listSessions().map(({ id }) => id));
    memory.settle(eligible, known);
    for (const id of foldersWithWork.keys()) if (!known.has(id)) foldersWithWork.delete(id);
  }

  /** The session of a chat that the person started. */
  function sessionOfChat(chatId: string): string | undefined {
    const chat = domainObjects.get(chatsObject)?.lookup(chatId);
    // Messages and turns of a chat that has a parent do not count as the person's own.
    if (!chat || chat.parentId !== null) return undefined;
    return chat.workSessionId ?? listSessions().find(({ chatIds }) => chatIds.includes(chatId))?.id;
  }

  function follow(subscriptions: DisposableStore): void {
    const track = domainObjects.track(workSessionsObject, {
      added(sessions) {
        subscriptions.add(sessions.subscribe(service.requestPass));
        subscriptions.add(
          sessions.on('updated', ({ before, after }) => {
            // Taking a session out of the archive exempts it from the rules until a turn starts in
            // one of its own chats. Without this the next pass could archive it again at once.
            if (before.archived && !after.archived) memory.setRestored(after.id, true);
          }),
        );
      },
    });
    subscriptions.add(track);
    const trackChats = domainObjects.track(chatsObject, {
      added(chats) {
        subscriptions.add(
          chats.on('user-message', ({ chatId }) => {
            const sessionId = sessionOfChat(chatId);
            if (sessionId !== undefined) memory.userWrote(sessionId, Date.now());
          }),
        );
        subscriptions.add(
          chats.on('turn-started', ({ chatId }) => {
            const sessionId = sessionOfChat(chatId);
            // A pass is requested only if setRestored returns true, not at each turn.
            if (sessionId !== undefined && memory.setRestored(sessionId, false)) service.requestPass();
          }),
        );
      },
    });
    subscriptions.add(trackChats);
  }

  const service = createCleanupService(sdk, {
    intervalMs: CHECK_MS,
    pass: runPass,
    follow,
    failure: 'Session cleanup check failed',
  });
  extensions.implement(workSessionsPlugin.services['session-cleanup'], {
    start: (context) => service.start(context),
    async stop() {
      foldersWithWork.clear();
      await service.stop?.();
    },
  });
}
