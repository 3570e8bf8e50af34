import { useAui } from '@assistant-ui/react';
import { createElement, memo, type ReactNode, use, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { registerSection, TextWindowContext } from '../../common/textSections';
import { linesHeight } from '../../runtime/messages/textHeight';
import { markdownWords } from './markdownWords';
import { SelectableText } from './SelectableText';

/** In heights of the window. What is drawn at first surely fills the view, also when it shows the middle of the reply. */
const DRAWN_AT_FIRST = 2;

/** Whether so much follows a place in a part of the message that it can't be near the view when the reply's end is. */
function useIsFarFromEnd(): (end: number) => boolean {
  const aui = useAui();
  return (end) => {
    const { parts } = aui.message().getState();
    const { index } = aui.part.query as { index: number };
    let room = DRAWN_AT_FIRST * window.innerHeight;
    for (let place = index; place < parts.length && room > 0; place++) {
      const part = parts[place];
      if (part?.type === 'text') room -= linesHeight(place === index ? part.text.slice(end) : part.text);
    }
    return room <= 0;
  };
}

interface TextSectionProps {
  source: string;
  /** Where it ends in its text. */
  end: number;
  isFirst: boolean;
  /** The agent still writes it. */
  isGrowing: boolean;
  read: (text: string) => ReactNode[];
}

/** Some paragraphs of a text. In a long chat only those near the view are drawn, and the others are words alone. */
export const TextSection = memo(function TextSection({ source, end, isFirst, isGrowing, read }: TextSectionProps) {
  const textWindow = use(TextWindowContext);
  const isFarFromEnd = useIsFarFromEnd();
  const [height, setHeight] = useState(() =>
    textWindow?.isUnseen() || (textWindow && isFarFromEnd(end)) ? linesHeight(source) : undefined,
  );
  const text = useRef<SelectableText>(null);
  const isDistant = height !== undefined && !isGrowing;
  const isFollowed = textWindow !== undefined && !isGrowing;
  useLayoutEffect(() => {
    const element = text.current?.element;
    return element && isFollowed ? registerSection(element, setHeight) : undefined;
  }, [isFollowed]);
  useEffect(() => (isFollowed ? textWindow?.schedule() : undefined), [isFollowed, textWindow]);

  const blocks = useMemo(() => (isDistant ? [markdownWords(source)] : read(source)), [isDistant, source, read]);
  const look = isDistant ? 'overflow-clip whitespace-pre-wrap [content-visibility:auto]' : '';
  return createElement(
    SelectableText,
    {
      ref: text,
      className: `aui-md text-sm wrap-break-word ${isFirst ? '' : 'mt-3'} ${look}`,
      ...(isFollowed && { 'data-slot': 'aui_text-section' }),
      ...(isDistant && { 'data-find-distant': '', style: { height } }),
    },
    // Between all other paragraphs there is one, too: passages that were saved reach from one to the next.
    ...(isFirst ? [] : ['\n']),
    ...blocks,
  );
});
