/*
 * Shows the privacy page: a switch for sharing analytics and crash reports, and a notice about
 * free models. The switch reads its choice from a kernel domain object and writes it back through
 * that object's method. While a change runs, the wanted value covers the stored one.
 */
import { kernelDataCollectionObject, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { FREE_USE_DOCUMENTATION_URL } from '@vorn/plugin-core/contracts';
import {
  Alert,
  AlertDescription,
  AlertTitle,
  ExternalLink,
  SettingRow,
  SettingsList,
  SettingsSectionHeading,
  Skeleton,
  SkeletonText,
  Switch,
} from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';

const LoadingRow = () => (
  <div role="status" aria-label="Loading privacy settings" aria-busy className="animate-late">
    <SettingRow title={<SkeletonText className="w-56" />} description={<SkeletonText className="w-96 max-w-full" />}>
      <Skeleton className="h-4.5 w-8 rounded-full px-0" />
    </SettingRow>
  </div>
);

/**
 * The stored choice stays the only lasting source. Local state holds just the change under way and
 * the message of the last failure.
 */
function DataCollectionRow() {
  const dataCollection = useDomainObject(kernelDataCollectionObject);
  const choice = useDomainState(kernelDataCollectionObject, (state) => state.choice);
  // Undefined means that no change is running. False is a real value here, so the switch falls
  // back with `??`; with `||`, turning sharing off would keep showing the old choice until the
  // save ends.
  const [pending, setPending] = useState<boolean>();
  const [error, setError] = useState<string>();
  // Stands after the hooks, which React needs to run in the same order on every render. A stored
  // false is no reason to wait; only undefined is.
  if (choice === undefined) return <LoadingRow />;
  const change = async (allowed: boolean) => {
    if (!dataCollection) return;
    // The switch moves at once, and the message of an earlier attempt goes before the new one
    // starts.
    setPending(allowed);
    setError(undefined);
    try {
      await dataCollection.methods.setChoice({ allowed });
    } catch (failure) {
      setError(messageOf(failure, 'Could not update privacy settings. Retry the change.'));
    } finally {
      // From here on the stored choice shows, the old one after a failure.
      setPending(undefined);
    }
  };
  return (
    <SettingRow
      setting="vorn.shell/usage-analytics"
      controlId="usage-analytics"
      title="Share usage analytics and crash reports"
      description="Includes the embedded Vorn service and conda environment manager. Chat, sign-in, and updates still use the network."
      error={error}
    >
      <Switch id="usage-analytics" checked={pending ?? choice} onCheckedChange={(allowed) => void change(allowed)} />
    </SettingRow>
  );
}

function FreeModelsNotice() {
  const sdk = useSdk();
  return (
    <Alert role="note">
      <TriangleAlert />
      <AlertTitle>Data handling for free models</AlertTitle>
      <AlertDescription>
        Free models may route your requests to providers that log prompts and outputs and use them to improve their
        services. Do not submit personal or confidential data when using free models. Learn more about data handling for
        free models{' '}
        <ExternalLink href={FREE_USE_DOCUMENTATION_URL} onOpen={(url) => void openLink(sdk, url)}>
          here
        </ExternalLink>
        . You can use the chat model picker filter to exclude free models.
      </AlertDescription>
    </Alert>
  );
}

/** What leaves this device. */
export function PrivacySettings() {
  return (
    <>
      <SettingsSectionHeading />
      <SettingsList>
        <DataCollectionRow />
      </SettingsList>
      <FreeModelsNotice />
    </>
  );
}
