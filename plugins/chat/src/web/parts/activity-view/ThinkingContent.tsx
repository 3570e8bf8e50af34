/*
 * Draws its children in a box of limited height and, while they stream, keeps the end in view. The
 * outer element scrolls and the inner one grows; the hook needs both, because the outer one stops
 * changing size once it reaches its maximum height.
 */
import { mergeClasses } from '@vorn/ui';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';

/** Keeps the newest line in view while the content grows, unless the reader has scrolled up. */
function useAutoPinnedScroll(
  box: RefObject<HTMLElement | null>,
  content: RefObject<HTMLElement | null>,
  isEnabled: boolean,
): void {
  useEffect(() => {
    const [scroller, inner] = [box.current, content.current];
    if (!isEnabled || !scroller || !inner) return undefined;
    // Each run of the effect starts pinned, so a stream that resumes is followed again even if the
    // reader had scrolled up before.
    let isPinned = true;
    let last = { top: scroller.scrollTop, height: scroller.scrollHeight };
    const follow = () => {
      if (isPinned) scroller.scrollTop = scroller.scrollHeight;
    };
    const onScroll = () => {
      const { scrollTop: top, scrollHeight: height, clientHeight } = scroller;
      // One pixel of slack allows for fractional positions: height 600, top 343.5 and client
      // height 256 leave 0.5, which pins. Unpinning needs an unchanged height, since shrinking
      // content also lowers top without the reader moving.
      if (height - top - clientHeight <= 1) isPinned = true;
      else if (top < last.top && height === last.height) isPinned = false;
      last = { top, height };
    };
    // The observer also reports once when it starts, so the box jumps to the end before anything
    // grows.
    const observer = new ResizeObserver(follow);
    observer.observe(inner);
    scroller.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      observer.disconnect();
      scroller.removeEventListener('scroll', onScroll);
    };
  }, [box, content, isEnabled]);
}

interface ReasoningTextProps {
  /** The text still grows: its end stays in view. */
  isPinned: boolean;
  children: ReactNode;
}

function ReasoningText({ isPinned, children }: ReasoningTextProps) {
  const box = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  useAutoPinnedScroll(box, content, isPinned);
  return (
    <div
      ref={box}
      data-slot="reasoning-text"
      className={mergeClasses(
        'max-h-64 overflow-y-auto py-1 leading-relaxed [mask-image:linear-gradient(transparent,black_8px,black_calc(100%-8px),transparent)]',
        'transition-[opacity,translate,filter] duration-200 ease-fold',
        'in-data-starting-style:-translate-y-4 in-data-starting-style:opacity-0 in-data-starting-style:blur-[2px]',
        'in-data-ending-style:-translate-y-4 in-data-ending-style:opacity-0 in-data-ending-style:blur-[2px]',
      )}
    >
      <div ref={content} className="flex flex-col gap-4 py-1">
        {children}
      </div>
    </div>
  );
}

/** What the agent thought, in a short box of its own. */
export const ThinkingContent = ({ isStreaming, children }: { isStreaming: boolean; children: ReactNode }) => (
  <div className="ml-3.25 border-l border-border-subtle pl-5.25 text-muted-foreground [--text-sm:calc(var(--app-chat-text-size)-1px)] [&_.aui-md-inline-code]:bg-transparent [&_.aui-md-inline-code]:px-0">
    <ReasoningText isPinned={isStreaming}>{children}</ReasoningText>
  </div>
);
