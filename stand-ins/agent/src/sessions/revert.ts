import type { AgentMessage, FileChange, WorkspaceRevert } from '@vorn/agent-client';
import { notFound } from '../http/errors';
import { editedFiles } from '../tools/changeFile';
import { realPath } from '../tools/paths';
import type { SessionRecord, Sessions } from './Sessions';
import { repositoryOf } from './Snapshots';
import type { Snapshots } from './Snapshots';

type Services = { sessions: Sessions; snapshots: Snapshots; snapshotsEnabled: boolean };

/** Hides a message and all after it, and takes back what they changed in the files. */
export async function revertSession(session: SessionRecord, messageID: string, services: Services) {
  const { sessions, snapshots } = services;
  const message = sessions.messages(session.id).get(messageID);
  if (!message) throw notFound('Message', messageID);
  const current = session.revert ? await unrevertSession(session, services) : session;
  const undone = sessions
    .messages(session.id)
    .all()
    .filter(({ info }) => info.id >= messageID);

  const hide = (workspace: WorkspaceRevert, files: Partial<SessionRecord['revert']> = {}, diffs: FileChange[] = []) =>
    sessions.update(session.id, { revert: { messageID, workspace, ...files }, summary: { diffs } });

  const repository = await repositoryOf(current.directory);
  if (!repository) return hide('not-a-git-repo');
  if (!services.snapshotsEnabled) return hide('snapshots-disabled');
  try {
    const snapshot = await snapshots.take(repository);
    const { states, kept } = await statesBefore(undone, snapshot, (from, to) =>
      snapshots.changes(repository, from, to),
    );
    const reverted = await snapshots.combine(repository, snapshot, states);
    const uncopied = uncopiedFiles(undone);
    const files = { snapshot, reverted, ...(kept.length > 0 && { kept }), ...(uncopied.length > 0 && { uncopied }) };
    // Known before the first file changes: a revert that a sudden end breaks off can be taken back then.
    const record = hide('restored', files, await snapshots.lineChanges(repository, reverted, snapshot));
    await snapshots.restore(repository, reverted, [...states.keys()], message.info.time.created);
    return record;
  } catch (error) {
    console.error(`The files of ${session.id} could not be taken back:`, error);
    const { snapshot, reverted } = sessions.get(session.id).revert ?? {};
    return hide('unavailable', { snapshot, reverted });
  }
}

/** Shows the hidden messages again and brings back what the revert took, but for files that the person changed since. */
export async function unrevertSession(session: SessionRecord, { sessions, snapshots }: Services) {
  const { messageID = '', snapshot, reverted } = session.revert ?? {};
  const repository = snapshot ? await repositoryOf(session.directory) : undefined;
  if (snapshot && reverted && repository) {
    const current = await snapshots.take(repository);
    const changedSince = new Set(await snapshots.changes(repository, reverted, current));
    const taken = await snapshots.changes(repository, snapshot, reverted);
    await snapshots.restore(
      repository,
      snapshot,
      taken.filter((file) => !changedSince.has(file)),
      sessions.messages(session.id).get(messageID)?.info.time.created,
    );
  }
  return sessions.update(session.id, { revert: undefined, summary: undefined });
}

/** Once the person goes on from an earlier point, the hidden messages are gone. */
export function forgetReverted({ id }: SessionRecord, sessions: Sessions): void {
  const { revert } = sessions.get(id);
  if (!revert) return;
  for (const messageID of sessions.messages(id).ids.filter((candidate) => candidate >= revert.messageID)) {
    sessions.removeMessage(id, messageID);
  }
  sessions.update(id, { revert: undefined, summary: undefined });
}

/** The files that the agent has changed where no copies are made: ignored by git, in other folders, or too large. */
function uncopiedFiles(messages: AgentMessage[]): string[] {
  const parts = messages.flatMap((message) => message.parts);
  const copied = new Set(parts.flatMap((part) => (part.type === 'patch' ? part.files : [])));
  const edited = parts.flatMap((part) =>
    part.type === 'tool' && part.state.status === 'completed' ? editedFiles(part.state.metadata) : [],
  );
  const tooLarge = parts.flatMap((part) => (part.type === 'patch' ? (part.uncopied ?? []) : []));
  return [...new Set([...edited.filter((file) => !copied.has(realPath(file))), ...tooLarge])];
}

/**
 * For each file of the agent the state to which it goes back. Only the agent's own changes are taken back: a file that
 * anybody else has written since goes back no further than to what they left, for no copy of it would outlive the next
 * prompt. These files are the `kept` ones.
 */
async function statesBefore(
  messages: AgentMessage[],
  now: string,
  changedFiles: (from: string, to: string) => Promise<string[]>,
): Promise<{ states: Map<string, string>; kept: string[] }> {
  const states = new Map<string, string>();
  const writtenByOthers = new Set<string>();
  const kept = new Set<string>();
  let next = now;
  for (const part of messages.flatMap(({ parts }) => parts).toReversed()) {
    if (part.type !== 'patch') continue;
    for (const file of await changedFiles(part.after ?? part.hash, next)) writtenByOthers.add(file);
    for (const file of part.files) {
      if (writtenByOthers.has(file)) kept.add(file);
      else states.set(file, part.hash);
    }
    next = part.hash;
  }
  return { states, kept: [...kept] };
}
