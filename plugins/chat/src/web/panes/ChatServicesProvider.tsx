/*
 * Puts the runtime of an existing chat around a pane that shows some part of it, without
 * registering a composer. The directory and folders come from the chat's record and are passed on
 * both as the place and in the system text. The chat's id is the key of the providers, so another
 * chat gets a runtime of its own.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { closedPaneKey } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useMemo } from 'react';
import { ChatWindowContext } from '../runtime/service/ChatWindowContext';
import { ChatRuntimeProviders } from './ChatRuntimeRoot';
import { chatSystemText, useSystemTextTools } from './chatSystemText';
import type { ChatViewServices } from './windowServices';

interface ChatServicesProviderProps extends Pick<PaneProps, 'workSessionId' | 'workspaceId' | 'directory'> {
  services: ChatViewServices;
  /**
   * Required and never null here, unlike in a pane that may still create its chat.
   */
  chatId: string;
  children: ReactNode;
}

/**
 * Rejects instead of throwing, so that callers meet it as they would any failed creation.
 */
const cannotStart = () => Promise.reject(new Error("This pane can't start a chat."));

/** An existing chat at work, for a pane that shows something of it. */
export function ChatServicesProvider({ services, chatId, children, ...props }: ChatServicesProviderProps) {
  const { workSessionId, workspaceId, directory: sessionDirectory } = props;
  const chats = useDomainObject(chatsObject);
  // Subscribes to this one record, so the place follows when its directory or folders change.
  const record = useDomainState(chatsObject, (state) => state.chats[chatId]);
  const tools = useSystemTextTools();
  // The session's directory serves as long as the record is missing or names none.
  const directory = record?.directory ?? sessionDirectory;
  // Left undefined when there are none. An empty array made here would be new with each render and
  // would defeat the memo below, which puts it in itself.
  const folders = record?.workspaceFolders;
  const place = useMemo(
    () => ({ workSessionId, chatId, directory, workspaceId, workspaceFolders: folders ?? [] }),
    [workSessionId, chatId, directory, workspaceId, folders],
  );
  return (
    <QueryClientProvider client={services.queries}>
      <ChatWindowContext value={services.chat}>
        <ChatRuntimeProviders
          key={chatId}
          services={services.chat}
          composers={services.composers}
          paneId={closedPaneKey(chatId)}
          createChat={cannotStart}
          directoryOf={(id) => chats?.getState().chats[id]?.directory ?? directory ?? undefined}
          getSystem={(id) =>
            chatSystemText(chats, { chatId: id, workSessionId, workspaceId, directory }, folders ?? [], tools)
          }
          onChatId={() => {}}
          {...{ chatId, place }}
        >
          {children}
        </ChatRuntimeProviders>
      </ChatWindowContext>
    </QueryClientProvider>
  );
}
