import { lstat } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { type AgentMessage, copiesOf, type FileChange, type WorkspaceRevert } from '@vorn/agent-client';
import { ifMissing } from '@vorn/kernel';
import { badRequest, notFound } from '../http/errors';
import { realPath } from '../tools/paths';
import { filesBroughtByGit, filesNotCommitted, localCommits } from './broughtByGit';
import { editsIn, isGoneAgain, repeatEdits } from './edits';
import type { Edits } from './edits';
import { findInUse, hasPartOf } from './openFiles';
import { copyFile, move, versionOf } from './putBack';
import type { SessionRecord, Sessions } from './Sessions';
import { removeEmptied, repositoryOf } from './Snapshots';
import type { Snapshots } from './Snapshots';

type Services = { sessions: Sessions; snapshots: Snapshots; snapshotsEnabled: boolean };

/** How many of the copied files a notice can name. */
const MOST_NAMES = 3;
/** Holds what took the place of files, among the copies. */
const IN_THE_WAY = 'in the way';

/** Hides a message and all after it, and takes back what they changed in the files. */
export async function revertSession(session: SessionRecord, messageID: string, services: Services) {
  const { sessions } = services;
  const message = sessions.messages(session.id).get(messageID);
  if (!message) throw notFound('Message', messageID);
  const { notBack, ...current } = session.revert ? await unrevertSession(session, services) : session;
  // Who only goes back further wants none of them back.
  const isForward = session.revert !== undefined && messageID > session.revert.messageID;
  return { ...(await takeBack(current, message, services)), ...(isForward && { notBack }) };
}

async function takeBack(session: SessionRecord, message: AgentMessage, services: Services) {
  const { sessions, snapshots } = services;
  const { id: messageID } = message.info;
  const undone = messagesFrom(session.id, messageID, sessions);

  const hide = (workspace: WorkspaceRevert, files: Partial<SessionRecord['revert']> = {}, diffs: FileChange[] = []) =>
    sessions.update(session.id, { revert: { messageID, workspace, ...files }, summary: { diffs } });

  const repository = await repositoryOf(session.directory);
  if (!repository) return hide('not-a-git-repo');
  if (!services.snapshotsEnabled) return hide('snapshots-disabled');
  try {
    const snapshot = await snapshots.take(repository);
    const edits = editsIn(undone, session, sessions);
    const { states, kept, uncopied } = await statesBefore(undone, edits, snapshot, { repository, snapshots });
    const reverted = await snapshots.combine(repository, snapshot, states);
    const folder = join(sessions.folderOf(session.id), 'reverted', new Date().toISOString().replaceAll(':', '.'));
    const changing = await snapshots.changes(repository, snapshot, reverted);
    const copied = await copyFiles(repository, changing, folder);
    const unnamed = unnamedFiles(undone);
    const perhapsOthers = [...copied.keys()].filter((file) => unnamed.has(file));
    // Who hears of the session gets the list each time.
    const copies = { folder, files: perhapsOthers.slice(0, MOST_NAMES), count: perhapsOthers.length };
    const files = {
      snapshot,
      reverted,
      ...(kept.length > 0 && { kept }),
      ...(uncopied.length > 0 && { uncopied }),
      ...(copies.count > 0 && { copies }),
    };
    // Known before the first file changes: a revert that a sudden end breaks off can be taken back then.
    const diffs = await snapshots.lineChanges(repository, reverted, snapshot);
    hide('restored', files, diffs);
    const putAway = async (file: string) => {
      await move(file, join(folder, IN_THE_WAY, relative(repository, file)));
      const { revert } = sessions.get(session.id);
      const { files: names = [], count = 0 } = revert?.copies ?? {};
      const all = { folder, files: [file, ...names].slice(0, MOST_NAMES), count: count + 1 };
      sessions.update(session.id, { revert: { messageID, ...revert, copies: all } });
    };
    const since = message.info.time.created;
    const ofAgent = changing.filter((file) => states.has(file));
    const failures = await snapshots.restore(repository, reverted, ofAgent, {
      copied,
      since,
      putAway,
      lost: rightsLost(undone),
    });
    const unwritten = await takeEditsBack(session.id, uncopied, edits, { sessions, since });
    for (const [file, error] of unwritten) failures.set(file, error);
    if (failures.size === 0) return sessions.get(session.id);
    console.error(`Some files of ${session.id} could not be taken back:`, failures);
    const taken = diffs.filter(({ file }) => !failures.has(join(repository, file)));
    return hide('restored', { ...sessions.get(session.id).revert, unwritable: [...failures.keys()] }, taken);
  } catch (error) {
    console.error(`The files of ${session.id} could not be taken back:`, error);
    const { snapshot, reverted, copies, edited } = sessions.get(session.id).revert ?? {};
    return hide('unavailable', { snapshot, reverted, copies, edited });
  }
}

/**
 * Of files without a state only the agent's own edits go back, where all of them still fit. What others have written around
 * them stays. Answers which files could not be changed, and why.
 */
async function takeEditsBack(
  sessionID: string,
  files: readonly string[],
  edits: Edits,
  { sessions, since }: { sessions: Sessions; since: number },
): Promise<Map<string, unknown>> {
  const failures = new Map<string, unknown>();
  for (const file of files) {
    const settle = (news: Pick<NonNullable<SessionRecord['revert']>, 'edited'> = {}) => {
      const { revert } = sessions.get(sessionID);
      const uncopied = revert!.uncopied!.filter((other) => other !== file);
      sessions.update(sessionID, { revert: { ...revert!, uncopied, ...news } });
    };
    if (isGoneAgain(file, edits)) {
      settle();
      continue;
    }
    try {
      let isGone = false;
      // Known before the file changes: after a sudden end its undoing brings back all that went.
      const onChange = (mode?: number) => {
        isGone = mode !== undefined;
        const { edited = [] } = sessions.get(sessionID).revert ?? {};
        settle({ edited: [...edited, { file, ...(mode !== undefined && { mode }) }] });
      };
      await repeatEdits(file, edits.get(file), { backwards: true, onChange });
      if (isGone) await removeEmptied('/', [relative('/', file)], since);
    } catch (error) {
      failures.set(file, error);
    }
  }
  return failures;
}

/** The files that a revert took and that are still gone, and those of them that others have changed since. */
async function findGone(
  { repository, snapshot, reverted }: { repository: string; snapshot: string; reverted: string },
  snapshots: Snapshots,
) {
  const taken = await snapshots.changes(repository, snapshot, reverted);
  const copied = await versionsOf(taken);
  const current = await snapshots.take(repository);
  const changedSince = new Set(await snapshots.written(repository, reverted, current));
  const differing = new Set(await snapshots.written(repository, snapshot, current));
  const gone = taken.filter((file) => differing.has(file));
  return {
    files: gone.filter((file) => !hasPartOf(changedSince, file)),
    changed: gone.filter((file) => hasPartOf(changedSince, file)),
    copied,
  };
}

/** Shows the hidden messages again and brings back what the revert took, but for files that others changed since. */
export async function unrevertSession(session: SessionRecord, { sessions, snapshots }: Services) {
  const { messageID = '', snapshot, reverted, edited = [], unwritable = [] } = session.revert ?? {};
  const repository = snapshot ? await repositoryOf(session.directory) : undefined;
  // Its disk may not be there just now. Once the messages are back, nothing leads to the files any more.
  if (snapshot && !repository) throw badRequest(`There is no git repository in "${session.directory}" just now.`);
  const taken = repository && snapshot && reverted ? { repository, snapshot, reverted } : undefined;
  let gone = taken && (await findGone(taken, snapshots));
  // Without it the messages would not come back, so no other file comes back either.
  const [reason] = findInUse(gone?.files ?? []).values();
  if (reason) throw reason;
  const notBack: string[] = [];
  // First these: some were made before the states that come back.
  if (edited.length > 0) {
    const edits = editsIn(messagesFrom(session.id, messageID, sessions), session, sessions);
    for (const [index, { file, mode }] of edited.entries()) {
      let isBack = false;
      await repeatEdits(file, edits.get(file), { mode, onChange: () => (isBack = true) });
      if (!isBack) notBack.push(file);
      sessions.update(session.id, { revert: { messageID, ...session.revert, edited: edited.slice(index + 1) } });
    }
    gone = taken && (await findGone(taken, snapshots));
  }
  if (taken && gone) {
    const { files, changed, copied } = gone;
    notBack.push(...changed.filter((file) => !unwritable.includes(file)));
    const since = sessions.messages(session.id).get(messageID)?.info.time.created;
    const [failure] = (await snapshots.restore(taken.repository, taken.snapshot, files, { copied, since })).values();
    if (failure) throw failure;
  }
  const record = sessions.update(session.id, { revert: undefined, summary: undefined });
  return notBack.length > 0 ? { ...record, notBack } : record;
}

/** Once the person goes on from an earlier point, the hidden messages are gone. The copies of files stay. */
export function forgetReverted({ id }: SessionRecord, sessions: Sessions): void {
  const session = sessions.get(id);
  const { revert } = session;
  if (!revert) return;
  const hidden = sessions.messages(id).ids.filter((messageID) => messageID >= revert.messageID);
  sessions.removeMessages(id, hidden);
  sessions.update(id, { revert: undefined, summary: undefined, copies: copiesOf(session) });
}

const messagesFrom = (sessionID: string, messageID: string, sessions: Sessions): AgentMessage[] =>
  sessions
    .messages(sessionID)
    .all()
    .filter(({ info }) => info.id >= messageID);

const partsOf = (messages: readonly AgentMessage[]) => messages.flatMap(({ parts }) => parts);

/** What changed beside a command: no tool has named it. */
function unnamedFiles(messages: readonly AgentMessage[]): Set<string> {
  const unnamed = partsOf(messages).flatMap((part) => {
    if (part.type !== 'patch') return [];
    const named = new Set(part.named);
    return part.files.filter((file) => !named.has(file));
  });
  return new Set(unnamed);
}

/** What the agent took from files, such as with a command that puts a new file in the place of one. */
function rightsLost(messages: readonly AgentMessage[]): Map<string, number> {
  const lost = new Map<string, number>();
  for (const part of partsOf(messages)) {
    if (part.type !== 'patch') continue;
    for (const { file, rights } of part.closed ?? []) lost.set(file, (lost.get(file) ?? 0) | rights);
  }
  return lost;
}

/** What stands there now. A folder may have taken the place of a file. */
async function versionsOf(files: readonly string[]): Promise<Map<string, string>> {
  const versions = files.map(async (file) => {
    const found = await lstat(file).catch(() => undefined);
    return found?.isFile() || found?.isSymbolicLink() ? [[file, versionOf(found)] as const] : [];
  });
  return new Map((await Promise.all(versions)).flat());
}

/**
 * Copies what is about to go back: nobody knows who has written a file beside a command, and the states of a revert are
 * out of reach after the next prompt. Answers which of the files there were, as they were then.
 */
async function copyFiles(repository: string, files: readonly string[], folder: string): Promise<Map<string, string>> {
  const versions = await versionsOf(files);
  const copies = [...versions.keys()].map((file) => copyFile(file, join(folder, relative(repository, file))));
  // One may have gone meanwhile.
  await Promise.all(copies.map((copy) => copy.catch(ifMissing(undefined))));
  return versions;
}

/**
 * The files that the agent has changed without a state to go back to: ignored by git, in other folders, too large, saved by
 * the person while the agent was at them, or changed before there was a repository.
 */
function filesWithoutState(messages: AgentMessage[], edits: Edits): string[] {
  const tooLarge = partsOf(messages).flatMap((part) => (part.type === 'patch' ? (part.uncopied ?? []) : []));
  return [...new Set([...edits.keys(), ...tooLarge])];
}

/**
 * For each file of the agent the state to which it goes back. Only the agent's own changes are taken back: a file that
 * anybody else has written since goes back no further than to what they left, for no copy of it would outlive the next
 * prompt. These files are the `kept` ones. Of the `uncopied` ones there is no earlier state.
 */
async function statesBefore(
  messages: AgentMessage[],
  edits: Edits,
  now: string,
  { repository, snapshots }: { repository: string; snapshots: Snapshots },
): Promise<{ states: Map<string, string>; kept: string[]; uncopied: string[] }> {
  const states = new Map<string, string>();
  const writtenByOthers = new Set<string>();
  const merged = new Set<string>();
  const kept = new Set<string>();
  /** Where the same step has brought a file and changed it, all of it stays. */
  const whole: string[] = [];
  const brought = await broughtInSteps(messages, repository);
  let next = now;
  for (const part of partsOf(messages).toReversed()) {
    if (part.type !== 'patch') continue;
    for (const file of await snapshots.written(repository, part.after ?? part.hash, next)) writtenByOthers.add(file);
    const byGit = brought.get(part.id);
    const ofAgent = new Set(part.files.filter((file) => !byGit?.has(file)));
    if (byGit) {
      const changedSince = new Set(await snapshots.changes(repository, part.after ?? part.hash, now));
      whole.push(...part.files.filter((file) => byGit.has(file) && !changedSince.has(file)));
    }
    for (const file of ofAgent) {
      if (!hasPartOf(writtenByOthers, file)) {
        states.set(file, part.hash);
        continue;
      }
      kept.add(file);
      // What the agent did before may have come again after the merge, such as words that it had stashed.
      if (merged.has(file)) states.delete(file);
    }
    const written = await snapshots.written(repository, part.hash, part.after ?? part.hash);
    const others = written.filter((file) => !ofAgent.has(file));
    // What came into git's sight in spite of a pattern is not the agent's, for it may be older, but nobody else's either.
    const unveiled = others.length > 0 ? await snapshots.unveiled(repository, part.hash, part.after!, 0) : undefined;
    for (const file of others) {
      if (unveiled?.has(file) && !byGit?.has(file)) continue;
      writtenByOthers.add(file);
      if (byGit?.has(file)) merged.add(file);
    }
    next = part.hash;
  }
  const afterOthers = new Map([...states].filter(([file]) => writtenByOthers.has(file)));
  for (const file of await snapshots.conflicts(repository, afterOthers)) {
    states.delete(file);
    kept.add(file);
  }
  const notCommitted = whole.length > 0 ? await filesNotCommitted(repository) : new Set();
  for (const file of whole) if (notCommitted.has(file)) kept.add(file);
  const uncopied: string[] = [];
  // What git ignored at first has come into sight without anybody who wrote it.
  const unveiled = await snapshots.unveiled(repository, next, now, Infinity);
  for (const file of filesWithoutState(messages, edits)) {
    if (writtenByOthers.has(realPath(file)) && !unveiled.has(realPath(file))) kept.add(file);
    else uncopied.push(file);
  }
  // Git may have brought such a file back to what it was.
  const differing = new Set(await snapshots.changes(repository, next, now));
  return { states, kept: [...kept].filter((file) => states.has(file) || differing.has(realPath(file))), uncopied };
}

/** What git has brought in each step, by the ids of the steps' patches. */
async function broughtInSteps(messages: AgentMessage[], repository: string): Promise<Map<string, ReadonlySet<string>>> {
  const brought = new Map<string, ReadonlySet<string>>();
  const moves = partsOf(messages).flatMap((part) => (part.type === 'patch' && part.places ? [part] : []));
  if (moves.length === 0) return brought;
  const local = await localCommits(repository, messages[0]!.info.time.created);
  for (const { id, places, files } of moves) {
    // Commits that are gone by now tell nothing. Then all of it stays.
    const found = await filesBroughtByGit(repository, places!, local).catch(() => new Set(files));
    brought.set(id, found);
  }
  return brought;
}
