/*
 * Shows rows in their usual uses: settings with a control, a card that unfolds, and items in
 * lists. The samples are static except for the card, which keeps its open state here, and the
 * switch, which keeps its own. The two item lists differ in how they carry the list role, because
 * the items of the second one are links.
 */
import { Folder, Server, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../button/Button';
import { Collapsible, CollapsibleContent } from '../../display/Collapsible';
import { ProviderLogo } from '../../logos/ProviderLogo';
import { Switch } from '../../forms/Switch';
import { Item, ItemActions, ItemContent, ItemDescription, ItemGroup, ItemMedia, ItemTitle } from '../../items/Item';
import { SettingsList } from '../../items/SettingsRow';
import { SummaryCard } from '../../items/SummaryCard';
import { SettingRow } from '../../settings/SettingRow';
import { Section } from '../Sheet';

/**
 * The row stays visible while CollapsibleContent below it opens and closes. The delete button sits
 * in the actions, beside the trigger and not within it, since a button inside another button is
 * not valid HTML. Icon buttons have no text, so their names come from aria-label.
 */
function EnvironmentCard() {
  // Controlled because two parts need the same value: the Collapsible, which reports changes
  // through setOpen, and the toggle, which has to show the current state.
  const [open, setOpen] = useState(false);
  return (
    <Collapsible open={open} onOpenChange={setOpen} className="rounded-lg border">
      <SummaryCard.Row>
        <SummaryCard.Trigger aria-label="Toggle atlas details">
          <SummaryCard.Icon>
            <Server />
          </SummaryCard.Icon>
          <SummaryCard.Content>
            <SummaryCard.Title>atlas</SummaryCard.Title>
            <SummaryCard.Description>Python 3.12, 48 packages</SummaryCard.Description>
          </SummaryCard.Content>
        </SummaryCard.Trigger>
        <SummaryCard.Actions>
          <Button variant="ghost" size="icon-sm" aria-label="Delete atlas">
            <Trash2 />
          </Button>
          <SummaryCard.Toggle label="Toggle atlas details" open={open} />
        </SummaryCard.Actions>
      </SummaryCard.Row>
      <CollapsibleContent>
        <p className="border-t border-border-subtle p-3 text-muted-foreground">~/environments/atlas</p>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * The controlId of the first row repeats the id of its Switch, so that the row can refer to the
 * control; change them together. That row also shows an error beside a control that still works,
 * and the second one a disabled action with the reason as its description.
 */
const Settings = () => (
  <SettingsList>
    <SettingRow
      title="Sidebar vibrancy"
      description="Show a translucent sidebar background."
      controlId="gallery-vibrancy"
      error="Could not save the change. Try again."
    >
      <Switch id="gallery-vibrancy" defaultChecked />
    </SettingRow>
    <SettingRow title="Version 0.1.0" description="Updates are unavailable.">
      <Button variant="outline" disabled>
        Check for updates
      </Button>
    </SettingRow>
  </SettingsList>
);

/**
 * In the first group each Item takes role="listitem" directly. In the second the Item is rendered
 * as a link, and the role there would replace the link role for assistive technology, so a div
 * around it carries the role instead. The as const on the variants keeps them as literal types,
 * which the variant prop needs; a plain array would widen them to string.
 */
export const Rows = () => (
  <Section title="Rows">
    <Settings />
    <EnvironmentCard />
    <ItemGroup>
      {(['default', 'outline', 'muted'] as const).map((variant) => (
        <Item key={variant} role="listitem" variant={variant}>
          <ItemMedia variant="icon">
            <Folder />
          </ItemMedia>
          <ItemContent>
            <ItemTitle>atlas-api</ItemTitle>
            <ItemDescription>~/code/atlas-api</ItemDescription>
          </ItemContent>
          <ItemActions>
            <Button variant="ghost" size="sm">
              Open
            </Button>
          </ItemActions>
        </Item>
      ))}
    </ItemGroup>
    <ItemGroup>
      {['openai', 'mistral'].map((provider) => (
        <div key={provider} role="listitem">
          <Item variant="outline" size="xs" render={<a href={`#${provider}`} />}>
            <ItemMedia variant="image">
              <ProviderLogo provider={provider} />
            </ItemMedia>
            <ItemContent>
              <ItemTitle>{provider}</ItemTitle>
              <ItemDescription>Leads to its page.</ItemDescription>
            </ItemContent>
          </Item>
        </div>
      ))}
    </ItemGroup>
  </Section>
);
