import { SettingsList, SettingsRow, SettingsSectionHeading, Switch, useSettingTarget } from '@vorn/ui';
import { mapVisibility, useDomainMapVisible } from './visibility';

const CONTROL = 'domain-map-visible';

/** The page with the switch that puts the map into the right sidebar. */
export const DomainMapSettings = () => (
  <div data-qa-id="domain-map-settings" className="grid gap-4">
    <SettingsSectionHeading />
    <SettingsList>
      <SettingsRow.Row {...useSettingTarget('vorn.domain-map/show-map')}>
        <SettingsRow.Content>
          <SettingsRow.Title>
            <label htmlFor={CONTROL}>Show 3D Domain Map in right sidebar</label>
          </SettingsRow.Title>
          <SettingsRow.Description className="line-clamp-none">
            Adds the Domain Map icon to the right sidebar rail so you can inspect live domain objects, subscriptions,
            and events in 3D.
          </SettingsRow.Description>
        </SettingsRow.Content>
        <SettingsRow.Actions>
          <Switch
            id={CONTROL}
            data-qa-id="domain-map-visible-toggle"
            checked={useDomainMapVisible()}
            onCheckedChange={(isVisible) => mapVisibility.set(isVisible)}
          />
        </SettingsRow.Actions>
      </SettingsRow.Row>
    </SettingsList>
  </div>
);
