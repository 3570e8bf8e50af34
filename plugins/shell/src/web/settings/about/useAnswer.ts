import { useEffect, useEffectEvent, useState } from 'react';

interface Answer<Value> {
  value?: Value;
  error?: unknown;
}

/** What a call answers, once for each source. Neither is there while it is pending; an answer that comes too late is dropped. */
export function useAnswer<Source, Value>(
  source: Source | undefined,
  ask: (source: Source) => Promise<Value>,
): Answer<Value> {
  const [answer, setAnswer] = useState<Answer<Value>>({});
  const askSource = useEffectEvent(ask);
  useEffect(() => {
    if (source === undefined) return undefined;
    let isWanted = true;
    const take = (next: Answer<Value>) => isWanted && setAnswer(next);
    askSource(source).then(
      (value) => take({ value }),
      (error: unknown) => take({ error }),
    );
    return () => {
      isWanted = false;
    };
  }, [source]);
  return answer;
}
