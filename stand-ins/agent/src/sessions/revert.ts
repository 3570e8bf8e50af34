import type { AgentMessage, WorkspaceRevert } from '@vorn/agent-client';
import { notFound } from '../http/errors';
import type { SessionRecord, Sessions } from './Sessions';
import { repositoryOf } from './Snapshots';
import type { Snapshots } from './Snapshots';

type Services = { sessions: Sessions; snapshots: Snapshots; snapshotsEnabled: boolean };

/** Hides a message and all after it, and takes back what they changed in the files. */
export async function revertSession(session: SessionRecord, messageID: string, services: Services) {
  const { sessions, snapshots } = services;
  if (!sessions.messages(session.id).get(messageID)) throw notFound('Message', messageID);
  const current = session.revert ? await unrevertSession(session, services) : session;
  const undone = sessions
    .messages(session.id)
    .all()
    .filter(({ info }) => info.id >= messageID);

  let workspace: WorkspaceRevert = 'not-a-git-repo';
  let snapshot: string | undefined;
  let reverted: string | undefined;
  const repository = await repositoryOf(current.directory);
  if (repository) {
    workspace = services.snapshotsEnabled ? 'restored' : 'snapshots-disabled';
    // The files also hold what the person has written since. Without a copy of that they stay as they are.
    try {
      if (services.snapshotsEnabled) snapshot = await snapshots.take(repository);
      if (snapshot)
        for (const [hash, files] of earliestStates(undone)) await snapshots.restore(repository, hash, files);
      if (snapshot) reverted = await snapshots.take(repository);
    } catch (error) {
      console.error(`The files of ${session.id} could not be taken back:`, error);
      workspace = 'unavailable';
    }
  }
  return sessions.update(session.id, {
    revert: { messageID, workspace, ...(snapshot && { snapshot }), ...(reverted && { reverted }) },
  });
}

/** Shows the hidden messages again and brings back what the revert took, but for files that the person changed since. */
export async function unrevertSession(session: SessionRecord, { sessions, snapshots }: Services) {
  const { snapshot, reverted } = session.revert ?? {};
  const repository = snapshot ? await repositoryOf(session.directory) : undefined;
  if (snapshot && repository) {
    const current = await snapshots.take(repository);
    // A revert that broke off has no state of its own.
    const after = reverted ?? current;
    const changedSince = new Set(await snapshots.changes(repository, after, current));
    const taken = await snapshots.changes(repository, snapshot, after);
    await snapshots.restore(
      repository,
      snapshot,
      taken.filter((file) => !changedSince.has(file)),
    );
  }
  return sessions.update(session.id, { revert: undefined });
}

/** Once the person goes on from an earlier point, the hidden messages are gone. */
export function forgetReverted({ id }: SessionRecord, sessions: Sessions): void {
  const { revert } = sessions.get(id);
  if (!revert) return;
  for (const messageID of sessions.messages(id).ids.filter((candidate) => candidate >= revert.messageID)) {
    sessions.removeMessage(id, messageID);
  }
  sessions.update(id, { revert: undefined });
}

/** For each changed file the state before its first change; files that share one come together. */
function earliestStates(messages: AgentMessage[]): Map<string, string[]> {
  const states = new Map<string, string[]>();
  const seen = new Set<string>();
  for (const part of messages.flatMap(({ parts }) => parts)) {
    if (part.type !== 'patch') continue;
    const files = part.files.filter((file) => !seen.has(file));
    for (const file of files) seen.add(file);
    states.set(part.hash, [...(states.get(part.hash) ?? []), ...files]);
  }
  return states;
}
