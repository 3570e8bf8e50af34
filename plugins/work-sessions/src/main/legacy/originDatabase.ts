/*
 * Reads sessions and workspaces from the earlier app's SQLite database and hands them over in the
 * current shape. Each reader method opens the file read-only, reads its rows through a schema,
 * joins them in memory and closes the file again. A missing or damaged database gives an empty
 * list, whereas other errors reach the caller, who can then try again later.
 */
import { existsSync } from 'node:fs';
import { messageOf, type PluginSdk } from '@vorn/kernel';
import { z } from 'zod';
import { normalizeIdentityColor, type Workspace } from '../../contracts';

/** What the earlier desktop app stored, in the shape that this one keeps. */
export interface OriginSession {
  id: string;
  createdAt: number;
  chatIds: string[];
}

type Database = import('@photostructure/sqlite').DatabaseSyncInstance;
type Warn = (message: string) => void;

const NOT_A_DATABASE = 26;
const CORRUPT = 11;

/** Damage that no later start can mend. Some of it comes without a code. */
function isUnreadableDatabase(error: unknown): boolean {
  // Extended SQLite codes carry the basic one in their lowest byte: 267 & 0xff is 11, which counts
  // as CORRUPT. An error without a code falls back to 0 and is judged by its message.
  const { errcode = 0, message = '' } = error as { errcode?: number; message?: string };
  // The lowest byte says what it is, the others which kind of it.
  return [NOT_A_DATABASE, CORRUPT].includes(errcode & 0xff) || /^no such table|malformed/.test(message);
}

/** Answers null where there is no database that can be read. Nothing is written to it. */
async function withOriginDatabase<Result>(
  path: string,
  read: (database: Database) => Result,
  warn: Warn,
): Promise<Result | null> {
  // Comes before the import, so the SQLite library is loaded only where there is a file to read.
  if (!existsSync(path)) return null;
  // Stands outside the try block, so a library that fails to load is thrown to the caller and not
  // mistaken for a damaged file.
  const { DatabaseSync } = await import('@photostructure/sqlite').catch((cause: unknown) => {
    throw new Error(`The SQLite library can't be loaded: ${messageOf(cause)}`, { cause });
  });
  let database: Database | undefined;
  try {
    database = new DatabaseSync(path, { readOnly: true });
    // The read has to be synchronous, as the finally block closes the database as soon as it
    // returns.
    return read(database);
  } catch (error) {
    // Anything else may pass, so it must not look like an empty database: the caller would note
    // the import as done.
    if (!isUnreadableDatabase(error)) throw error;
    warn(`The earlier app's database ${path} is damaged, so nothing is taken over from it: ${messageOf(error)}`);
    return null;
  } finally {
    // Still undefined if opening the file was what failed.
    database?.close();
  }
}

const Text = z.string().min(1);
const Time = z.number();
const SessionRow = z.object({ id: Text, created_at: Time });
const ChatRow = z.object({ vorn_session_id: Text, session_id: Text });
/**
 * The color is left unchecked here, so that an odd one costs the color and not the workspace.
 */
const WorkspaceRow = z.object({ id: Text, name: Text, color: z.unknown(), created_at: Time, updated_at: Time });
const FolderRow = z.object({
  id: Text,
  workspace_id: Text,
  path: Text,
  is_primary: z.unknown(),
  position: z.unknown(),
});

export interface OriginReader {
  sessions(): Promise<OriginSession[]>;
  workspaces(): Promise<Workspace[]>;
}

/** Reads the database of the earlier app. One odd row costs only itself. */
export function createOriginReader(path: string, logger: PluginSdk['logger']): OriginReader {
  const warn: Warn = (message) => logger.warn(message);
  const rowsOf = <Row>(database: Database, statement: string, schema: z.ZodType<Row>): Row[] =>
    database
      .prepare(statement)
      .all()
      .flatMap((row) => {
        // Each row is checked alone. One that fails is logged with its statement and skipped, and
        // the rest still come through.
        const { data, error } = schema.safeParse(row);
        if (data !== undefined) return [data];
        warn(`A row of the earlier app's database was left out (${statement}): ${messageOf(error)}`);
        return [];
      });

  return {
    async sessions() {
      const read = (database: Database) => {
        const sessions = rowsOf(database, 'SELECT id, created_at FROM sessions ORDER BY created_at', SessionRow);
        const chats = rowsOf(
          database,
          'SELECT vorn_session_id, session_id FROM session_chats ORDER BY created_at',
          ChatRow,
        );
        // In this table session_id names the session and vorn_session_id the chat. The filter
        // keeps the query's order, so chatIds runs from the oldest chat to the newest.
        return sessions.map(({ id, created_at: createdAt }) => ({
          id,
          createdAt,
          chatIds: chats.filter((chat) => chat.session_id === id).map((chat) => chat.vorn_session_id),
        }));
      };
      return (await withOriginDatabase(path, read, warn)) ?? [];
    },
    async workspaces() {
      const read = (database: Database) => {
        const workspaces = rowsOf(
          database,
          'SELECT id, name, color, created_at, updated_at FROM workspaces',
          WorkspaceRow,
        );
        const folders = rowsOf(
          database,
          'SELECT id, workspace_id, path, is_primary, position FROM workspace_folders ORDER BY position',
          FolderRow,
        );
        return workspaces.map(({ id, name, ...row }): Workspace => {
          // Where no color can be made of the value, the key is left out altogether.
          const color = normalizeIdentityColor(row.color);
          return {
            id,
            name,
            ...(color !== null && { color }),
            folders: withPrimaryFirst(folders.filter((folder) => folder.workspace_id === id)),
            createdAt: row.created_at,
            updatedAt: row.updated_at,
          };
        });
      };
      return (await withOriginDatabase(path, read, warn)) ?? [];
    },
  };
}

function withPrimaryFirst(rows: readonly z.infer<typeof FolderRow>[]): Workspace['folders'] {
  // Several marked rows leave the first by position as primary; with none marked, the first row
  // takes the part. Without rows primary is undefined and the result is empty.
  const primary = rows.find((row) => row.is_primary === 1) ?? rows[0];
  const ordered = [...rows.filter((row) => row === primary), ...rows.filter((row) => row !== primary)];
  // Positions are given anew: rows at 0 and 1 with the second marked come out as that second one
  // at 0 and the other at 1.
  return ordered.map(({ id, path }, position) => ({ id, path, isPrimary: position === 0, position }));
}
