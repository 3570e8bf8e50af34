import { ContributionView, useContributions } from '@vorn/kernel/react';
import { accountPanelPoint } from '@vorn/plugin-shell/contracts';
import { SettingsSectionHeading } from '@vorn/ui';

/** Every account that a person can sign in to, each drawn by the plugin that owns it. */
export function AccountsPage() {
  const panels = useContributions(accountPanelPoint);
  return (
    <>
      <SettingsSectionHeading />
      <section aria-label="Accounts" className="grid grid-cols-1 gap-3">
        {panels.map((panel) => (
          <div key={panel.key} className="rounded-lg border empty:hidden">
            <ContributionView contribution={panel} />
          </div>
        ))}
        {panels.length === 0 && <p className="text-muted-foreground">No accounts are available to sign in to.</p>}
      </section>
    </>
  );
}
