/*
 * Draws the path from Settings through the current section to what the page shows within itself.
 * The trail is an outside store read with useSyncExternalStore, so the bar redraws when the crumbs
 * change. Without crumbs the section's title is the last entry; with crumbs the section becomes a
 * way back and the last crumb is the current place. A heading placed in titleSlot takes over from
 * that last label.
 */
import { Link } from '@tanstack/react-router';
import {
  Breadcrumb,
  BreadcrumbItem,
  BreadcrumbLink,
  BreadcrumbList,
  BreadcrumbSeparator,
  type BreadcrumbTrail,
  type SettingsCrumb,
} from '@vorn/ui';
import { Fragment, type ReactNode, useSyncExternalStore } from 'react';
import type { SettingsSection } from './settingsSections';

const Crumb = ({ children }: { children: ReactNode }) => (
  <>
    <BreadcrumbSeparator className="opacity-50">/</BreadcrumbSeparator>
    <BreadcrumbItem>{children}</BreadcrumbItem>
  </>
);

const crumbContent = ({ label, onSelect }: SettingsCrumb) =>
  onSelect ? <BreadcrumbLink render={<button type="button" onClick={onSelect} />}>{label}</BreadcrumbLink> : label;

interface SettingsBreadcrumbBarProps {
  trail: BreadcrumbTrail;
  section: SettingsSection | undefined;
  /** Takes the element in which the page's heading is shown. */
  titleSlot: (element: HTMLElement | null) => void;
}

/** Where in the settings a person is, with the way back out of what a page shows within itself. */
export function SettingsBreadcrumbBar({ trail, section, titleSlot }: SettingsBreadcrumbBarProps) {
  // The trail may hold nothing, which counts as no crumbs. `get` has to return the same value
  // until the trail changes, or React would keep rendering.
  const { crumbs = [], onSectionSelect } = useSyncExternalStore(trail.subscribe, trail.get) ?? {};
  const title = section?.metadata.title ?? '';
  // With crumbs A and B in a section titled S this reads Settings / S / A / B: slice(0, -1) gives
  // A, and at(-1) gives B. The last label is hidden by CSS alone as soon as the slot before it has
  // content, so the slot must stay its earlier sibling.
  return (
    <Breadcrumb className="min-w-0">
      <BreadcrumbList className="flex-nowrap whitespace-nowrap">
        <BreadcrumbItem>Settings</BreadcrumbItem>
        {section && crumbs.length > 0 && (
          <Crumb>
            {onSectionSelect ? (
              crumbContent({ label: title, onSelect: onSectionSelect })
            ) : (
              <BreadcrumbLink render={<Link to={`/settings/${section.id}` as never} />}>{title}</BreadcrumbLink>
            )}
          </Crumb>
        )}
        {crumbs.slice(0, -1).map((crumb, index) => (
          <Fragment key={index}>
            <Crumb>{crumbContent(crumb)}</Crumb>
          </Fragment>
        ))}
        <Crumb>
          <span aria-current="page" className="flex min-w-0 font-medium text-foreground">
            <span ref={titleSlot} className="peer flex min-w-0 items-center gap-2 empty:hidden" />
            <span className="truncate not-peer-empty:hidden">{crumbs.at(-1)?.label ?? title}</span>
          </span>
        </Crumb>
      </BreadcrumbList>
    </Breadcrumb>
  );
}
