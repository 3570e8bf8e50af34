/*
 * Shows who is signed in, as one card for the primary account and one for each linked account. The
 * tab reads the identity from the kernel's domain state, and accountItems turns each record into
 * labelled values for the card's detail list. A missing identity and a missing primary account are
 * different cases with different notes.
 */
import { type IdentityRecord, kernelIdentityObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { type DescriptionItem, itemsOf, pluginValue } from '../describe/types';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { formatJson } from '../kit/formatJson';
import { HeaderRow } from '../kit/rows';

/**
 * Fields that the record lacks get an empty list of values rather than a placeholder text, and an
 * empty attributes object is treated the same way.
 */
function accountItems({ source, id, email, name, organization, attributes }: IdentityRecord): DescriptionItem[] {
  // The owner is what stands before the first slash: a/b gives a. If that part is empty, the
  // source is shown as bare code without a plugin value.
  const [owner = ''] = source.split('/');
  return itemsOf([
    { label: 'Source', values: [owner ? { ...pluginValue(owner), code: source } : { code: source }] },
    { label: 'Id', values: [{ code: id }] },
    { label: 'Email', values: email === undefined ? [] : [{ text: email }] },
    { label: 'Name', values: name === undefined ? [] : [{ text: name }] },
    {
      label: 'Organization',
      values: organization ? [{ code: organization.id, ...(organization.name && { note: organization.name }) }] : [],
    },
    { label: 'Attributes', values: Object.keys(attributes).length > 0 ? [{ block: formatJson(attributes) }] : [] },
  ]);
}

interface AccountCardProps {
  subtitle: string;
  account: IdentityRecord;
  qaId: string;
}

/**
 * The title is the first of email, name and id that is not null or undefined, so an account that
 * has only an id still gets a heading.
 */
const AccountCard = ({ subtitle, account, qaId }: AccountCardProps) => (
  <DiagnosticsSection qaId={qaId}>
    <HeaderRow title={account.email ?? account.name ?? account.id} subtitle={subtitle} />
    <DetailList items={accountItems(account)} />
  </DiagnosticsSection>
);

const Note = ({ qaId, children }: { qaId: string; children: string }) => (
  <p data-qa-id={qaId} className="py-2 text-muted-foreground">
    {children}
  </p>
);

export function IdentityTab() {
  const identity = useDomainState(kernelIdentityObject, (state) => state);
  // Without any state nothing can be said about signing in, so this case must come before the
  // check for a primary account.
  if (!identity) {
    return <Note qaId="diagnostics-identity-unavailable">The identity isn't available in this window.</Note>;
  }
  // Linked accounts are listed even when there is no primary one. Their source serves as React key
  // and as part of the automation name, so it has to be unique among them.
  return (
    <div data-qa-id="diagnostics-identity" className="flex flex-col gap-4">
      {identity.primary ? (
        <AccountCard subtitle="Primary account" account={identity.primary} qaId="diagnostics-identity-primary" />
      ) : (
        <Note qaId="diagnostics-identity-signed-out">
          No one is signed in: flags and telemetry see an anonymous user.
        </Note>
      )}
      {identity.linked.map((account) => (
        <AccountCard
          key={account.source}
          subtitle="Linked account"
          account={account}
          qaId={`diagnostics-identity-linked-${account.source}`}
        />
      ))}
    </div>
  );
}
