/*
 * Draws a model picker that seems to be used by somebody. A hook walks through the typing script
 * on a timer and returns the text typed so far; that text alone decides the rows, the highlighted
 * part of each name, the placeholder and the footer. Nothing here takes input or calls a real
 * model list.
 */
import { ProviderLogo } from '@vorn/ui';
import { Check, Search } from 'lucide-react';
import { AnimatePresence, motion, useReducedMotion } from 'motion/react';
import { useEffect, useState } from 'react';
import { filterShowcaseModels, TYPING_SCRIPT } from './showcaseModels';

/**
 * Each render arms one timer for the frame in view, and its firing moves the index on, which arms
 * the next. After the last frame, index 15 of 16, the remainder brings it back to 0.
 */
function useShowcaseTyping(): string {
  const isStill = useReducedMotion() ?? false;
  const [index, setIndex] = useState(0);
  const frame = TYPING_SCRIPT[index];
  useEffect(() => {
    if (isStill) return undefined;
    const timer = setTimeout(() => setIndex((index + 1) % TYPING_SCRIPT.length), frame?.holdMs ?? 0);
    // Stops the pending step on unmount, or when the person turns on reduced motion halfway.
    return () => clearTimeout(timer);
  }, [index, frame, isStill]);
  // With reduced motion the query stays empty, so the picture rests on the list of labs.
  return isStill ? '' : (frame?.text ?? '');
}

/** What was typed stands out in the name. */
const ShowcaseModelName = ({ name, query }: { name: string; query: string }) => (
  <span data-qa-id="showcase-model-name" className="min-w-0 flex-1 truncate">
    <span className={query === '' ? '' : 'font-medium'}>{name.slice(0, query.length)}</span>
    <span className={query === '' ? '' : 'text-muted-foreground'}>{name.slice(query.length)}</span>
  </span>
);

/** A picture of the model picker, at work. */
export function ModelShowcase() {
  const query = useShowcaseTyping();
  // Matches begin with the query, so a name can be cut at the query's length: 'gp' splits 'GPT
  // mini' into 'GP' and 'T mini'. Names are also the row keys and must be unique within a result.
  const rows = filterShowcaseModels(query);
  return (
    <div className="on-tint flex h-80 w-75 flex-col overflow-hidden rounded-2xl bg-popover shadow-lg ring ring-hairline">
      <div className="flex h-11 items-center gap-2 bg-state-hover px-3.5">
        <Search className="text-muted-foreground" />
        <span className="flex items-center">
          {query}
          <span aria-hidden className="h-4 w-px animate-[late_1s_steps(2,jump-none)_infinite_reverse] bg-foreground" />
          {query === '' && <span className="text-muted-foreground">Search 500+ models</span>}
        </span>
      </div>
      <ul className="flex-1 p-2">
        <AnimatePresence initial={false} mode="popLayout">
          {rows.map(({ provider, name, lab }, index) => (
            <motion.li
              key={name}
              layout="position"
              initial={{ opacity: 0 }}
              animate={{ opacity: 1 }}
              exit={{ opacity: 0 }}
              transition={{ duration: 0.15 }}
              className={`flex h-8 items-center gap-2.5 rounded-md px-2 ${index === 0 ? 'bg-state-selected' : ''}`}
            >
              <ProviderLogo provider={provider} variant="color" size={16} />
              <ShowcaseModelName name={name} query={query} />
              <span className="text-xs text-muted-foreground">{lab}</span>
              <Check className={index === 0 ? '' : 'opacity-0'} />
            </motion.li>
          ))}
        </AnimatePresence>
      </ul>
      <div className="flex h-8 items-center bg-state-hover px-4 text-2xs text-muted-foreground">
        {query === '' ? '500+ models from every major lab' : `${rows.length} matches`}
      </div>
    </div>
  );
}
