/*
 * Renders the card that takes the place of a failed conda call in the chat. The kind of content
 * steers everything: blocked packages get rows with reasons, a policy note gets a subline and a
 * next step, and a sign-in failure gets a button. The original call and the failure's detail stay
 * within reach in a collapsible part, which each kind opens with the same toggle.
 */
import { Button, Collapsible, CollapsibleContent, CollapsibleTrigger, mergeClasses } from '@vorn/ui';
import { Check, ChevronRight, Lock, LogIn, ShieldAlert, TriangleAlert } from 'lucide-react';
import type { ComponentType } from 'react';
import { SignInAction, SignInFailure, useFernholdSignIn } from '../errors/FernholdSignInButton';
import type { BlockedRow, HeadlinePart, PolicyCard, PolicyCardContent } from './policyCard';

/**
 * The headline mixes plain strings with code parts, but an aria-label takes only a string.
 * "Blocked " followed by a code part numpy becomes "Blocked numpy".
 */
const headlineText = (parts: readonly HeadlinePart[]) =>
  parts.map((part) => (typeof part === 'string' ? part : part.code)).join('');

/**
 * Keyed by kind, except for sign-in, which is keyed by its error code because its two codes have
 * different icons. A new kind or code needs an entry here.
 */
const icons = {
  blocked: ShieldAlert,
  'policy-note': TriangleAlert,
  NOT_SIGNED_IN: LogIn,
  CHANNEL_ACCESS_DENIED: Lock,
};

/** In the place of a failed call: what an organization's policy or a channel refused, and what helps. */
export function CondaPolicyCard({ card, Original }: { card: PolicyCard; Original: ComponentType }) {
  const { content, failure } = card;
  // A sign-in card with CHANNEL_ACCESS_DENIED gets the lock; a blocked card is looked up by its
  // kind.
  const Icon = icons[content.kind === 'sign-in' ? content.code : content.kind];
  const headline = headlineText(content.headline);
  return (
    <div
      role="group"
      aria-label={headline}
      data-qa-id="environments-chat-policy-card"
      className="flex gap-3 rounded-lg bg-pane-raised p-3"
    >
      <span
        className={mergeClasses(
          'grid size-7 shrink-0 place-items-center rounded-md',
          content.kind === 'sign-in' ? 'bg-state-selected text-muted-foreground' : 'bg-warning-surface text-warning',
        )}
      >
        <Icon className="size-4" />
      </span>
      <Collapsible className="grid min-w-0 flex-1 gap-2">
        <div>
          <p data-qa-id="environments-chat-policy-card-headline" className="font-medium">
            {content.headline.map((part) =>
              typeof part === 'string' ? part : <code key={part.code}>{part.code}</code>,
            )}
          </p>
          <Subline content={content} />
        </div>
        {content.kind === 'blocked' && <BlockedRows rows={content.rows} summary={content.summary} />}
        {content.kind === 'sign-in' ? (
          <FernholdSignInRow variant={content.code === 'NOT_SIGNED_IN' ? 'default' : 'outline'} />
        ) : (
          <div className="flex items-end justify-between gap-4 text-muted-foreground">
            <p>{content.nextStep}</p>
            <DetailsToggle />
          </div>
        )}
        <CollapsibleContent className="grid gap-2">
          <Original />
          {failure.detail && (
            <pre className="max-h-48 overflow-y-auto rounded-md bg-pane px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
              {failure.detail}
            </pre>
          )}
        </CollapsibleContent>
      </Collapsible>
    </div>
  );
}

/**
 * Blocked content names whose policy it was, if that is known. With an org Acme and a policy p1 it
 * reads "by Acme's package policy · p1"; without an org it falls back to "your organization's".
 * The other kinds bring their own text.
 */
function Subline({ content }: { content: PolicyCardContent }) {
  if (content.kind !== 'blocked') return <p className="text-muted-foreground">{content.subline}</p>;
  if (!content.by) return null;
  const { org, policy } = content.by;
  return (
    <p className="text-muted-foreground">
      by {org ? `${org}'s` : "your organization's"} package policy
      {policy && (
        <>
          {' · '}
          <code>{policy}</code>
        </>
      )}
    </p>
  );
}

function BlockedRows({ rows, summary }: { rows: readonly BlockedRow[]; summary: string | undefined }) {
  const [first] = rows;
  // With no packages listed the summary stands in for them, and its line breaks are kept.
  if (!first) return <p className="whitespace-pre-line">{summary}</p>;
  // A single package gets just its reason, without its label, and nothing at all when there is
  // none. Only the list below says that a reason is missing, so that a row there is not left
  // blank.
  if (rows.length === 1) {
    return first.reason === null ? null : (
      <p data-qa-id="environments-policy-blocked-package" className="rounded-md bg-pane px-3 py-2">
        <span className="text-muted-foreground">Reason: </span>
        <span data-qa-id="environments-chat-policy-card-reason">{first.reason}</span>
      </p>
    );
  }
  // In each row the org and the policy appear if either is there, with the dot only between two:
  // an org alone shows just its name.
  return (
    <ul className="divide-y divide-border-subtle rounded-md bg-pane px-3">
      {rows.map(({ key, label, reason, org, policy }) => (
        <li key={key} data-qa-id="environments-policy-blocked-package" className="py-2">
          <code>{label}</code>
          <p className={reason === null ? 'text-muted-foreground italic' : ''}>
            {reason ?? 'No reason given by the policy.'}
          </p>
          {(org ?? policy) && (
            <p className="text-muted-foreground">
              {org}
              {org && policy && ' · '}
              {policy && <code>{policy}</code>}
            </p>
          )}
        </li>
      ))}
    </ul>
  );
}

/**
 * Has to stand inside the card's Collapsible, which it opens and closes. The chevron turns by the
 * open state that the trigger carries.
 */
const DetailsToggle = () => (
  <CollapsibleTrigger
    render={<Button variant="ghost" size="xs" data-qa-id="environments-chat-policy-card-details" />}
    className="group ml-auto shrink-0 text-muted-foreground"
  >
    Details
    <ChevronRight
      data-icon="inline-end"
      className="size-3 transition-[rotate] duration-150 group-data-panel-open:rotate-90"
    />
  </CollapsibleTrigger>
);

/**
 * The button's place changes with the outcome. After a sign-in it gives way to a hint, since
 * nothing here repeats the failed call; the person has to ask the agent. Where signing in is not
 * available, only the details toggle is left.
 */
function FernholdSignInRow({ variant }: { variant: 'default' | 'outline' }) {
  const { available, signingIn, outcome, signIn } = useFernholdSignIn();
  return (
    <div className="grid gap-1.5">
      <div className="flex items-center gap-4">
        {outcome?.status === 'signed-in' && (
          <p role="status" data-qa-id="environments-chat-policy-retry-hint" className="flex items-center gap-2">
            <Check className="text-success" />
            Signed in. Ask the agent to try again.
          </p>
        )}
        {available && outcome?.status !== 'signed-in' && (
          <SignInAction variant={variant} size="sm" {...{ signingIn, signIn }} />
        )}
        <DetailsToggle />
      </div>
      <SignInFailure outcome={outcome} />
    </div>
  );
}
