/*
 * Shows the agent's present tasks as a shelf that can be folded. TaskListPanel draws the list out
 * of the session state and mounts TaskShelf just while some task is still open; the shelf counts
 * what is done, finds the active task and hands each task to a row. Whether it is folded is state
 * of TaskShelf itself, so it is forgotten when the panel returns null, and the next shelf starts
 * unfolded.
 */
import { mergeClasses, Spinner } from '@vorn/ui';
import { Square, SquareCheck, SquareX } from 'lucide-react';
import { useState } from 'react';
import { useSessionState } from '../../runtime/thread/sessionExtras';
import { ComposerPanelHeader, ComposerShelf } from '../ComposerShelf';
import { latestTaskList, type TaskItem, type TaskStatus } from './latestTaskList';

const LIST_ID = 'vorn-composer-task-items';

/**
 * A new TaskStatus does not compile until it has an entry here. The label is for screen readers:
 * the icon is hidden from them, and a line through the text tells them nothing.
 */
const LOOKS: Record<TaskStatus, { label: string; Icon: typeof Spinner | typeof Square; className: string }> = {
  pending: { label: 'Pending', Icon: Square, className: 'text-muted-foreground' },
  active: { label: 'In progress', Icon: Spinner, className: 'text-foreground' },
  done: {
    label: 'Completed',
    Icon: SquareCheck,
    className: 'text-muted-foreground line-through decoration-current/50',
  },
  cancelled: {
    label: 'Cancelled',
    Icon: SquareX,
    className: 'text-muted-foreground line-through decoration-current/50',
  },
};

function TaskListItem({ text, status }: TaskItem) {
  const { label, Icon, className } = LOOKS[status];
  return (
    <li
      className={mergeClasses(
        'flex min-h-6.5 items-center gap-2 px-3 transition-[opacity,translate] duration-200 starting:-translate-y-1 starting:opacity-0',
        className,
      )}
    >
      <Icon aria-hidden className="size-3.5 flex-none" />
      <span className="sr-only">{label}:</span>
      <span className="truncate" title={text}>
        {text}
      </span>
    </li>
  );
}

/** What the agent still has to do for the present prompt. */
export function TaskListPanel() {
  const tasks = useSessionState(latestTaskList);
  // A list of done and cancelled tasks gives false, so the shelf goes away even while the agent is
  // still busy. Without a list this is undefined.
  const isOpen = tasks?.some(({ status }) => status === 'pending' || status === 'active');
  return tasks && isOpen ? <TaskShelf tasks={tasks} /> : null;
}

function TaskShelf({ tasks }: { tasks: readonly TaskItem[] }) {
  const [isCollapsed, setCollapsed] = useState(false);
  // Named in the header while the shelf is folded, since the row that shows it is then not drawn.
  // With several active tasks the first one stands for them.
  const active = tasks.find(({ status }) => status === 'active');
  // Cancelled tasks count in the total but not here: done, cancelled and pending read as 1/3
  // Completed.
  const doneCount = tasks.filter(({ status }) => status === 'done').length;
  return (
    <ComposerShelf data-qa-id="vorn-composer-tasks" className="flex shrink-[99] flex-col">
      <ComposerPanelHeader
        collapsed={isCollapsed}
        aria-controls={LIST_ID}
        data-qa-id="vorn-composer-tasks-toggle"
        trailing={`${doneCount}/${tasks.length} Completed`}
        onClick={() => setCollapsed(!isCollapsed)}
      >
        <span className="flex items-center gap-1.5">
          Tasks
          {isCollapsed && active && (
            <>
              <span className="text-muted-foreground">·</span>
              <Spinner aria-hidden className="size-3.5 flex-none" />
              <span data-qa-id="vorn-composer-tasks-active" className="truncate">
                {active.text}
              </span>
            </>
          )}
        </span>
      </ComposerPanelHeader>
      {!isCollapsed && (
        <ul
          id={LIST_ID}
          data-slot="task-list"
          aria-label="Tasks"
          className="max-h-44 overflow-y-auto border-t border-hairline pt-1 pb-1.5"
        >
          {tasks.map((task) => (
            <TaskListItem key={task.id} {...task} />
          ))}
        </ul>
      )}
    </ComposerShelf>
  );
}
