import type { PermissionReply } from '@vorn/agent-client';
import { isRecord, messageOf } from '@vorn/kernel';
import { ContributionView, useDomainObject } from '@vorn/kernel/react';
import type { PermissionRendererImplementation } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { Badge, Button, CommandText, mergeClasses, skipSecondClick, Spinner } from '@vorn/ui';
import { ShieldAlert } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { inOneLine, truncateText } from '../../shared/text';
import { usePermissionSettler } from '../runtime/service/ChatWindowContext';
import type { PermissionRequest } from '../runtime/state/requests';
import { useEnterToAllow, useWaitingWords } from './enterToAllow';
import { RequestError, UNAVAILABLE } from './RequestError';
import { RequestButtons, RequestFrame, RequestText, scrollsWithText } from './RequestFrame';
import { usePermissionPolicy, useRendererRequest } from './usePermissionRenderers';

/** The subagent that asks; without one the chat's own agent does. */
export type RequestOrigin = { title?: string } | undefined;

export function requestDescription({ metadata, toolName }: PermissionRequest, origin: RequestOrigin): string {
  if (typeof metadata.description === 'string') return metadata.description;
  const subagent = origin?.title ? `The subagent “${origin.title}” is` : 'A subagent is';
  return `${origin ? subagent : 'The agent is'} requesting permission to use ${toolName}.`;
}

/** Characters that show nothing, or turn the order of others round: people would read another command than the one that runs. */
const UNSEEN = /[\u061c\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g;
const showUnseen = (text: string) =>
  text.replace(UNSEEN, (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`);

/** A line end within a text, whose own backslashes are doubled. Of several the last: no gap pushes the rest out of sight. */
const LINE_END = /(?<!\\)((?:\\\\)*)\\n(?!(?:\s|\\[rt])*(?:\\n|"))/g;
/** The lines of a script stand below one another. */
const showInput = (input: unknown) => showUnseen(JSON.stringify(input, null, 2).replace(LINE_END, '$1\n'));

const LONGEST_SPOKEN = 300;

/** What the tool is to do, for those who hear the card and answer it without reading. */
export function spokenAction({ patterns, toolInput }: PermissionRequest): string {
  const command = isRecord(toolInput) && typeof toolInput.command === 'string' ? toolInput.command : '';
  // The patterns of a command name its parts, or a folder that it may not name itself.
  const others = patterns.filter((pattern) => pattern !== '*' && !command.includes(pattern));
  const action = showUnseen([command, ...others].filter(Boolean).join(', ') || JSON.stringify(toolInput ?? {}));
  const rest = action.length - LONGEST_SPOKEN;
  return rest > 0 ? `${action.slice(0, LONGEST_SPOKEN)}… and ${rest} more letters.` : action;
}

/** Answers the request; the card goes when the agent has taken the answer in. */
function usePermissionReply({ id: permissionId, sessionId: chatId }: PermissionRequest) {
  const chats = useDomainObject(chatsObject);
  const settle = usePermissionSettler();
  const [replying, setReplying] = useState<PermissionReply>();
  const [error, setError] = useState<string>();

  /** Another window may have been quicker. */
  async function isPermissionStillPending(): Promise<boolean> {
    // Who cannot know it takes the answer as still wanted.
    const requests = await chats?.methods.permissionRequests({ id: chatId }).catch(() => undefined);
    return requests?.some(({ id }) => id === permissionId) ?? true;
  }

  async function reply(answer: PermissionReply): Promise<void> {
    if (!chats) return setError(UNAVAILABLE);
    setReplying(answer);
    setError(undefined);
    try {
      await chats.methods.replyPermission({ chatId, permissionId, reply: answer, interactive: true });
    } catch (failure) {
      if (settle && !(await isPermissionStillPending())) settle(permissionId, chatId);
      else setError(messageOf(failure, 'Could not submit the reply.'));
      setReplying(undefined);
    }
  }
  return { reply, replying, error };
}

/** Nobody reads a request and answers it so soon, but a hand that is on its way to what stood there does not stop. */
const MIN_READING_MS = 500;

/** Whether a click may be meant for the card, and not for what stood in its place a moment ago. */
function useTakesClicks(): boolean {
  const [takesClicks, setTakesClicks] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setTakesClicks(true), MIN_READING_MS);
    return () => {
      clearTimeout(timer);
      setTakesClicks(false);
    };
  }, []);
  return takesClicks;
}

const selectDetail = ({ PermissionDetail }: PermissionRendererImplementation) => PermissionDetail;

/** Inside the raised card a well shows the colour of the pane again. */
const Well = ({ children, caption }: { children: ReactNode; caption?: string }) => (
  <div className="rounded-md bg-pane px-3 py-2 font-mono text-xs leading-[calc(var(--text-sm)+4px)]">
    {caption && <div className="mb-1 font-sans text-2xs font-medium text-muted-foreground">{caption}</div>}
    {children}
  </div>
);

interface PermissionCardProps {
  request: PermissionRequest;
  origin: RequestOrigin;
  allowsByEnter: boolean;
}

export function PermissionCard({ request, origin, allowsByEnter }: PermissionCardProps) {
  const { toolName, toolInput, always, permission } = request;
  const tool = toolName || permission;
  const rendererRequest = useRendererRequest(request);
  const { title, allowAlways, showPatterns, details } = usePermissionPolicy(rendererRequest);
  const { reply, replying, error } = usePermissionReply(request);
  const card = useRef<HTMLDivElement>(null);
  const allowButton = useRef<HTMLButtonElement>(null);
  const takesClicks = useTakesClicks();
  const { noteAnswer } = useWaitingWords();
  const give = (answer: PermissionReply) => {
    noteAnswer();
    void reply(answer);
  };
  useEnterToAllow(card, allowsByEnter && !replying, (isForWords) => {
    if (isForWords) allowButton.current?.focus();
    else give('once');
  });
  // It may be more than this request: all edits, where one file is edited. A whole script would hide the buttons.
  const granted = always.map((pattern) =>
    pattern === '*' ? `every ${permission}` : truncateText(inOneLine(pattern), 200),
  );
  const grants = `Allows in this folder, until the next start:\n${showUnseen(granted.join('\n'))}`;
  const heading = origin ? 'Subagent permission request' : 'Permission request';

  const answerButton = (answer: PermissionReply, label: string, variant: 'ghost' | 'outline' | 'default') => (
    <Button
      ref={answer === 'once' ? allowButton : undefined}
      variant={variant}
      disabled={replying !== undefined}
      // A program that clicks there waits for it.
      aria-disabled={!takesClicks || undefined}
      data-qa-id={`vorn-permission-${answer}`}
      title={answer === 'always' ? grants : undefined}
      className={variant === 'ghost' ? 'mr-auto -ml-3.25' : ''}
      onClick={({ detail }) => {
        // The second half of a double click counts two, a key nothing.
        if (detail > (takesClicks ? 1 : 0)) return;
        // The composer comes to its place, with what sends and what allows everything.
        skipSecondClick(window);
        give(answer);
      }}
    >
      {replying === answer && <Spinner />}
      {label}
    </Button>
  );
  return (
    <RequestFrame ref={card} role="group" aria-label={heading} data-qa-id="vorn-permission-card" className="gap-3">
      <RequestText className="gap-3">
        <div className="flex items-center gap-2 text-[calc(var(--text-sm)-1px)] wrap-break-word text-muted-foreground @max-[16rem]:flex-wrap">
          <span className="contents items-center gap-2 @max-[16rem]:flex">
            <ShieldAlert className="size-4 flex-none text-warning" />
            {heading}
          </span>
          <Badge
            variant="outline"
            className="ml-auto max-w-1/2 min-w-0 font-mono font-normal @max-[16rem]:ml-0 @max-[16rem]:max-w-full"
          >
            <span className="truncate">{tool}</span>
          </Badge>
        </div>
        <div>
          <h2 className="text-[calc(var(--text-sm)+1px)] leading-[22px] font-medium">
            {request.title ?? `Allow ${title ?? tool}?`}
          </h2>
          <p className="text-muted-foreground">{requestDescription(request, origin)}</p>
        </div>
        {/* In a low chat some lines of the conversation stay in view: the step that waits, and what the agent says about it. */}
        <div
          className={mergeClasses(
            'grid max-h-[clamp(5.5rem,calc(var(--thread-height,100dvh)-28rem-var(--shelves,0rem)),calc(var(--thread-height,100dvh)*0.45))] grid-cols-1 gap-3 overflow-y-auto empty:hidden',
            scrollsWithText,
          )}
        >
          {showPatterns && rendererRequest.patterns.length > 0 && (
            <Well>
              {rendererRequest.patterns.map((pattern) => (
                // Its line ends and blanks stay: joined, two commands read, and run when copied, as one.
                <div key={pattern} className="line-clamp-1 break-all whitespace-pre-wrap" title={showUnseen(pattern)}>
                  {showUnseen(pattern.trim())}
                </div>
              ))}
            </Well>
          )}
          {/* Before the whole input, which may be long: what plugins say may be a warning. */}
          {details.map((contribution) => (
            <ContributionView
              key={contribution.key}
              contribution={contribution}
              select={selectDetail}
              props={{ request: rendererRequest }}
            />
          ))}
          {toolInput !== undefined && (
            <Well caption="Tool input">
              <pre className="font-mono wrap-anywhere whitespace-pre-wrap">
                <CommandText>{showInput(toolInput)}</CommandText>
              </pre>
            </Well>
          )}
        </div>
      </RequestText>
      <RequestButtons className="mt-1 justify-end">
        {answerButton('reject', 'Reject', 'ghost')}
        {always.length > 0 && allowAlways && answerButton('always', 'Always allow', 'outline')}
        {answerButton('once', 'Allow once', 'default')}
      </RequestButtons>
      <RequestError>{error}</RequestError>
    </RequestFrame>
  );
}
