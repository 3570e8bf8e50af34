const toneOf = (count: number, tone: string) => (count === 0 ? 'text-muted-foreground' : tone);

/** Added and removed lines. A zero has nothing to tell, and no colour. */
export const LineCounts = ({ added, removed }: { added: number; removed: number }) => (
  <>
    <span className={toneOf(added, 'text-success')}>+{added}</span>
    <span className={toneOf(removed, 'text-destructive')}>−{removed}</span>
  </>
);
