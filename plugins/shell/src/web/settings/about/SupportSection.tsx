/*
 * Draws the support group: a row for the application log and the rows that plugins contribute. The
 * log row needs the system object, which it asks for the path and, on a click, to show the logs.
 */
import { kernelOsObject } from '@vorn/kernel';
import { ContributionView, useContextKey, useContributions, useDomainObject, useSdk } from '@vorn/kernel/react';
import { runAction, supportRowPoint } from '@vorn/plugin-shell/contracts';
import { Button, revealActionTitle, SettingRow, SkeletonText, toast } from '@vorn/ui';
import { AboutGroup } from './AboutGroup';
import { FilePath } from './FileRow';
import { useAnswer } from './useAnswer';

/**
 * Used twice: when the call fails and when it answers that nothing was revealed.
 */
const LOGS_FAILURE = 'Could not show the application log file';

function ApplicationLogRow() {
  const system = useDomainObject(kernelOsObject);
  const sdk = useSdk();
  const { value: path, error } = useAnswer(system, ({ methods }) => methods.logFilePath());
  const show = () =>
    void runAction(sdk, LOGS_FAILURE, async () => {
      // A call can succeed without revealing anything, so `revealed` is checked as well. Without a
      // system object there is no answer, and no toast here.
      const answer = await system?.methods.showLogs();
      if (answer && !answer.revealed) toast.error(LOGS_FAILURE);
    });
  return (
    <SettingRow
      setting="vorn.shell/logs"
      title="Application logs"
      description={
        path ? <FilePath>{path}</FilePath> : !error && <SkeletonText className="w-72 max-w-full animate-late" />
      }
    >
      <Button variant="outline" size="sm" onClick={show}>
        {revealActionTitle()}
      </Button>
    </SettingRow>
  );
}

/** Where that lies which helps to find a fault. */
export function SupportSection() {
  const isDesktop = useContextKey('kernel/zudovuz');
  // Both are needed: the object and the context key.
  const hasLogs = useDomainObject(kernelOsObject) !== undefined && isDesktop;
  const rows = useContributions(supportRowPoint);
  // One contributed row is enough to keep the group, even without logs.
  if (!hasLogs && rows.length === 0) return null;
  return (
    <AboutGroup title="Support" description="Information to include when you contact support.">
      {hasLogs && <ApplicationLogRow />}
      {rows.map((row) => (
        <ContributionView key={row.key} contribution={row} />
      ))}
    </AboutGroup>
  );
}
