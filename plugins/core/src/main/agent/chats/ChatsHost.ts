import type { ChatRecord, ServerConnection } from '../../../contracts';
import type { ChatClient } from './ChatClient';
import type { ChatStore } from './ChatStore';

export interface PublishOptions {
  /** Whether the server's chats are known, where that changes. */
  ready?: boolean;
  /** Turns and requests that began or ended become events. */
  withActivity?: boolean;
  /** A chat that was just deleted, as it was last published. */
  deleted?: ChatRecord | undefined;
}

/** What the parts that keep the chats share. */
export interface ChatsHost {
  readonly store: ChatStore;
  /** Whether the server's chats were read, so that changes are news. */
  isReady(): boolean;
  published(chatId: string): ChatRecord | undefined;
  /** Brings the published chats in line with the store. */
  publish(options?: PublishOptions): void;
  connect(): Promise<ServerConnection>;
  clientFor(connection: ServerConnection): ChatClient;
  warn(sentence: string): void;
}

/** An event as if the server had sent it, for what the program itself deleted. */
export const deletedEvent = (chatId: string) => ({ type: 'session.deleted', properties: { sessionID: chatId } });
