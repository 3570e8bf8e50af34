import { Breadcrumb, BreadcrumbItem, BreadcrumbList, BreadcrumbPage, BreadcrumbSeparator } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { displayColor } from '../workspaces/displayColor';

interface LocationBreadcrumbProps {
  /** The workspace, or whatever says where the session works. */
  locationLabel?: string | null | undefined;
  locationColor?: string | undefined;
  title: string;
}

/** Names what the window shows, and where that belongs. */
export const LocationBreadcrumb = ({ locationLabel, locationColor, title }: LocationBreadcrumbProps) => (
  <Breadcrumb className="min-w-0 overflow-x-clip transition-opacity duration-150 starting:opacity-0">
    <BreadcrumbList className="flex-nowrap">
      {/* Where both would be down to a letter, the title has the room. */}
      {locationLabel && (
        <>
          <BreadcrumbItem className="max-w-60 min-w-0 overflow-hidden @max-[8rem]:hidden">
            <Folder className="flex-none" style={{ color: displayColor(locationColor) }} />
            <span className="truncate">{locationLabel}</span>
          </BreadcrumbItem>
          <BreadcrumbSeparator className="@max-[8rem]:hidden">/</BreadcrumbSeparator>
        </>
      )}
      {/* A long title gives way first, or the workspace would be down to a letter. */}
      <BreadcrumbItem className="min-w-[min(4rem,7vw)] shrink-1000">
        <h1 className="contents">
          <BreadcrumbPage className="truncate font-medium">{title}</BreadcrumbPage>
        </h1>
      </BreadcrumbItem>
    </BreadcrumbList>
  </Breadcrumb>
);
