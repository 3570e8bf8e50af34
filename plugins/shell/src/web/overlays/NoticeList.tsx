/*
 * Lists the notices that plugins have raised, each as a card with an icon, optional details and an
 * optional action. The notices come from the shared state of the notifications object, and
 * dismissing goes through a method of that same object. A card keeps no copy of its notice, so it
 * leaves the list only when the state no longer holds it.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type Notice, notificationsObject } from '@vorn/plugin-shell/contracts';
import { Button, Collapsible, CollapsibleContent, CollapsibleTrigger } from '@vorn/ui';
import { ChevronDown, CircleCheck, Info, OctagonX, TriangleAlert, X } from 'lucide-react';
import { useRunCommand } from './useRunCommand';

/**
 * Keyed by the level of a notice; a new level needs an entry here, or its card has no icon.
 */
const ICONS = {
  info: <Info className="mt-0.75 text-muted-foreground" />,
  success: <CircleCheck className="mt-0.75 text-success" />,
  warning: <TriangleAlert className="mt-0.75 text-warning" />,
  error: <OctagonX className="mt-0.75 text-destructive" />,
};

/**
 * Description, details and action each appear only if the notice has them. The dismiss button is
 * always there, so a notice without an action can be put away too.
 */
function NoticeCard({ notice, dismiss }: { notice: Notice; dismiss: () => void }) {
  const { level, title, description, detail, action } = notice;
  const runCommand = useRunCommand();
  return (
    <div role="status" className="flex gap-2 rounded-lg bg-card p-2.5 ring ring-border-subtle">
      {ICONS[level]}
      <div className="grid min-w-0 flex-1 grid-cols-1 justify-items-start gap-1 wrap-anywhere">
        <span className="font-medium">{title}</span>
        {description && <span className="leading-snug text-muted-foreground">{description}</span>}
        {detail && (
          <Collapsible className="w-full">
            <CollapsibleTrigger className="group -ml-px flex items-center gap-1 rounded-xs border border-transparent text-xs text-muted-foreground outline-hidden hover:text-foreground focus-visible:border-ring">
              Details{' '}
              <ChevronDown className="size-3 transition-transform duration-150 group-data-panel-open:rotate-180" />
            </CollapsibleTrigger>
            <CollapsibleContent>
              <pre className="mt-1 max-h-40 overflow-auto font-mono text-2xs whitespace-pre-wrap">{detail}</pre>
            </CollapsibleContent>
          </Collapsible>
        )}
        {action && (
          <Button
            variant="outline"
            size="xs"
            className="mt-1"
            onClick={() => {
              // The action is the command to run and also carries the label of the button. Using
              // it dismisses the notice as well, without waiting to see how the command ends.
              runCommand(action);
              dismiss();
            }}
          >
            {action.label}
          </Button>
        )}
      </div>
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label={`Dismiss ${title}`}
        onClick={dismiss}
        className="-mt-0.5 -mr-0.5 text-muted-foreground hover:text-foreground"
      >
        <X />
      </Button>
    </div>
  );
}

/** What plugins want to be dealt with, the oldest first. */
export function NoticeList() {
  // Needed for its dismiss method only. It can be missing, in which case a click on dismiss does
  // nothing.
  const notifications = useDomainObject(notificationsObject);
  // Until the state is there, an empty record stands in and no cards are drawn. The record is
  // keyed, so the order comes from the sort by createdAt: notices made at 100 and 200 appear in
  // that order, whatever their keys.
  const notices = useDomainState(notificationsObject, (state) => state.notices) ?? {};
  return Object.values(notices)
    .toSorted((one, other) => one.createdAt - other.createdAt)
    .map((notice) => (
      <NoticeCard
        key={notice.id}
        notice={notice}
        // It stays in view, to be dismissed again.
        dismiss={() => void notifications?.methods.dismiss({ id: notice.id }).catch(() => {})}
      />
    ));
}
