/*
 * Shows one settings row whose switch turns the domain map on or off. The switch holds no state: a
 * click goes to mapVisibility, and the value shown comes back through useDomainMapVisible.
 */
import { SettingRow, SettingsList, SettingsSectionHeading, Switch } from '@vorn/ui';
import { mapVisibility, useDomainMapVisible } from './visibility';

/**
 * Used for both the row's controlId and the switch's id, which must match for the row to refer to
 * its switch.
 */
const CONTROL = 'domain-map-visible';

/** The page with the switch that puts the map into the right sidebar. */
export const DomainMapSettings = () => (
  <div data-qa-id="domain-map-settings" className="grid gap-4">
    <SettingsSectionHeading />
    <SettingsList>
      <SettingRow
        setting="vorn.domain-map/show-map"
        controlId={CONTROL}
        title="Show 3D Domain Map in right sidebar"
        description="Adds the Domain Map icon to the right sidebar rail so you can inspect live domain objects, subscriptions, and events in 3D."
      >
        <Switch
          id={CONTROL}
          data-qa-id="domain-map-visible-toggle"
          checked={useDomainMapVisible()}
          onCheckedChange={(isVisible) => mapVisibility.set(isVisible)}
        />
      </SettingRow>
    </SettingsList>
  </div>
);
