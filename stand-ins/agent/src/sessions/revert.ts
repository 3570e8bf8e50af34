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
  if (!sessions.messages(session.id).get(messageID)) throw notFound('Message', messageID);
  const current = session.revert ? await unrevertSession(session, services) : session;
  const undone = sessions
    .messages(session.id)
    .all()
    .filter(({ info }) => info.id >= messageID);

  let workspace: WorkspaceRevert = 'not-a-git-repo';
  let snapshot: string | undefined;
  let reverted: string | undefined;
  let kept: string[] = [];
  let uncopied: string[] = [];
  let diffs: FileChange[] = [];
  const repository = await repositoryOf(current.directory);
  if (repository) {
    workspace = services.snapshotsEnabled ? 'restored' : 'snapshots-disabled';
    try {
      if (services.snapshotsEnabled) {
        snapshot = await snapshots.take(repository);
        const before = await statesBefore(undone, snapshot, (from, to) => snapshots.changes(repository, from, to));
        for (const hash of new Set(before.states.values())) {
          const files = [...before.states.keys()].filter((file) => before.states.get(file) === hash);
          await snapshots.restore(repository, hash, files);
        }
        kept = before.kept;
        uncopied = uncopiedFiles(undone);
        reverted = await snapshots.take(repository);
        diffs = await snapshots.lineChanges(repository, reverted, snapshot);
      }
    } catch (error) {
      console.error(`The files of ${session.id} could not be taken back:`, error);
      workspace = 'unavailable';
    }
  }
  return sessions.update(session.id, {
    revert: {
      messageID,
      workspace,
      ...(kept.length > 0 && { kept }),
      ...(uncopied.length > 0 && { uncopied }),
      ...(snapshot && { snapshot }),
      ...(reverted && { reverted }),
    },
    summary: { diffs },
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
