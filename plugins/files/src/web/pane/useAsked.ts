import { whenPaused } from '@vorn/ui/typing';
import { useEffect, useState } from 'react';

/** Answers whether there is a question to ask, once nobody writes: who saves in the middle of a sentence goes on with it. */
export function useAsked(isQuestion: boolean): boolean {
  const [isAsked, setAsked] = useState(false);
  useEffect(() => {
    let isCurrent = isQuestion;
    if (isQuestion) void whenPaused().then(() => isCurrent && setAsked(true));
    return () => {
      isCurrent = false;
      setAsked(false);
    };
  }, [isQuestion]);
  return isQuestion && isAsked;
}
