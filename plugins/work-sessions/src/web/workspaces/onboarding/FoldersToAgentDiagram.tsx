/*
 * Draws a picture of the draft workspace: its folders as pills on the left, a tile with its name
 * in the middle and the agent on the right. The component derives everything from `draft` at each
 * render and keeps no state. `layoutDiagramPills` gives the pills with their places and
 * connectors, and the constants of `diagramLayout` place the rest on the same canvas, so lines and
 * boxes meet. Without folders a dashed, faded-in version with a placeholder is shown.
 */
import { lastPathSegment, DEFAULT_IDENTITY_COLOR } from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses, VornLogoMark } from '@vorn/ui';
import { Folder, FolderPlus } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { WorkspaceDraft } from '../sources/sourceHost';
import { AGENT_LEFT, CANVAS, layoutDiagramPills, PILL, TILE } from './diagramLayout';

/**
 * Shared by the folder pills and the agent's box. Place and size come from inline styles, since
 * they are computed in pixels.
 */
const pillClass =
  'absolute flex items-center gap-2 rounded-md bg-background px-3 text-xs ring ring-border-subtle [&_svg]:flex-none';

/** Shows what a workspace is: folders that the agent works in. */
export function FoldersToAgentDiagram({ draft }: { draft: WorkspaceDraft | undefined }) {
  const color = draft?.color ?? DEFAULT_IDENTITY_COLOR;
  const labels = (draft?.folders ?? []).map(lastPathSegment);
  // Up to four folders get a pill each. Beyond that three are shown and a placeholder counts the
  // rest: six folders give three pills and "+3 more". `isPending` is part of each line's key,
  // because the connector of the placeholder and that of a single folder are the same path.
  // Without it the line would not mount anew and draw itself when the first folder arrives.
  const { pills, isPending } = layoutDiagramPills(labels);
  // `||` lets an empty name, or one of spaces, fall through to the first folder's label.
  const title = draft?.name.trim() || labels[0] || 'My workspace';
  const middle = CANVAS.height / 2;
  // A straight line from the tile's right edge, 172 + 104 = 276, to the agent at 320, at half the
  // height of 216: "M276 108 H320".
  const toAgent = `M${TILE.left + TILE.size} ${middle} H${AGENT_LEFT}`;
  return (
    <figure className="-mx-4 grid gap-4 text-center">
      <div className="relative mx-auto [zoom:0.92] max-[56rem]:[zoom:0.76]" style={CANVAS}>
        <svg {...CANVAS} fill="none" stroke="currentColor" strokeWidth={1.25} className="absolute inset-0 opacity-18">
          {[...pills.map(({ connector }) => connector), toAgent].map((path) => (
            <motion.path
              key={`${isPending}${path}`}
              d={path}
              strokeDasharray={isPending ? '3 4' : undefined}
              initial={isPending ? { opacity: 0 } : { pathLength: 0 }}
              animate={isPending ? { opacity: 1 } : { pathLength: 1 }}
              transition={{ duration: 0.45, ease: [0.16, 1, 0.3, 1] }}
            />
          ))}
        </svg>
        <AnimatePresence initial={false}>
          {pills.map(({ key, label, isPlaceholder, top }) => (
            <motion.div
              key={key}
              className={mergeClasses(pillClass, isPlaceholder && 'text-muted-foreground')}
              style={{ top, width: PILL.width, height: PILL.height }}
              initial={{ opacity: 0, x: -8 }}
              animate={{ opacity: 1, x: 0 }}
              exit={{ opacity: 0, x: -8 }}
              transition={{ duration: 0.3 }}
            >
              {isPending && <FolderPlus />}
              {!isPlaceholder && <Folder style={{ color }} />}
              <span className="truncate">{label}</span>
            </motion.div>
          ))}
        </AnimatePresence>
        <div
          className="absolute grid place-content-center justify-items-center gap-2 rounded-xl px-2 transition-colors duration-300"
          style={{
            left: TILE.left,
            top: (CANVAS.height - TILE.size) / 2,
            width: TILE.size,
            height: TILE.size,
            backgroundColor: `color-mix(in srgb, ${color} 14%, transparent)`,
          }}
        >
          <span
            className="grid size-8 place-items-center rounded-lg transition-colors duration-300"
            style={{ color, backgroundColor: `color-mix(in srgb, ${color} 24%, transparent)` }}
          >
            <Folder className="size-4" />
          </span>
          <span className="w-full truncate text-xs font-medium">{title}</span>
        </div>
        <div
          className={pillClass}
          style={{ left: AGENT_LEFT, top: middle - PILL.height / 2, width: PILL.width, height: PILL.height }}
        >
          <VornLogoMark className="size-3.5" />
          Vorn
        </div>
      </div>
      <figcaption className="text-muted-foreground">
        Vorn reads and edits only the folders in this workspace.
      </figcaption>
    </figure>
  );
}
