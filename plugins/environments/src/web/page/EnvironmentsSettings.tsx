/*
 * Decides from the account and the conda status what the settings section shows. A disabled
 * feature is answered before the account gate, so nobody is asked to sign in for something that is
 * off. Inside the gate the status picks the loading view, a notice that conda is unavailable, or
 * the environments themselves.
 */
import { useDomainState, useSdk } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-core/contracts';
import { startSignIn } from '@vorn/plugin-shell/contracts';
import { AccountGate, SettingsSectionHeading } from '@vorn/ui';
import type { ReactNode } from 'react';
import { useCondaStatus } from '../data/conda';
import { EnvironmentsLoading } from './EnvironmentsLoading';
import { EnvironmentsPage } from './EnvironmentsPage';

/** Settings → Conda Environments. */
export function EnvironmentsSettings() {
  const sdk = useSdk();
  const account = useDomainState(accountObject, (state) => state);
  const status = useCondaStatus();
  // Used twice, while the gate waits for the account and while the status is undefined, so the
  // view does not change between the two waits.
  const loading = (
    <Frame state="loading">
      <EnvironmentsLoading />
    </Frame>
  );
  if (status === 'disabled') {
    return (
      <Frame state="flag-off">
        <p data-qa-id="environments-flag-off-message">This feature is not enabled for your account.</p>
      </Frame>
    );
  }
  return (
    <AccountGate
      feature="Conda Environments"
      account={account}
      onSignIn={() => startSignIn(sdk)}
      heading={<SettingsSectionHeading />}
      pending={loading}
    >
      {status === undefined && loading}
      {status === 'unavailable' && (
        <Frame state="unavailable">
          <p data-qa-id="environments-unavailable-message">
            Conda Environments is unavailable. The conda bridge payload was not found. Check the application logs for
            details.
          </p>
        </Frame>
      )}
      {status === 'ready' && (
        <div data-qa-id="environments-page">
          <section aria-label="Conda" data-qa-id="environments-provider-conda">
            <EnvironmentsPage />
          </section>
        </div>
      )}
    </AccountGate>
  );
}

/**
 * Adds the section heading to states that have none. The ready state goes without this frame
 * because its page renders a heading of its own, and there would be two.
 */
const Frame = ({ state, children }: { state: string; children: ReactNode }) => (
  <div data-qa-id="environments-page" data-state={state}>
    <SettingsSectionHeading />
    {children}
  </div>
);
