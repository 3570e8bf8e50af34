/*
 * Draws the icon button and the menu in which channels are switched on and off. It holds no state:
 * what is available and selected comes from useChannelSelection, and each click goes back there
 * through toggle. The same selection object serves the search, so a change here reaches it at
 * once.
 */
import {
  Badge,
  Button,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { Layers } from 'lucide-react';
import { channelDescription } from './channels';
import type { ChannelSelection } from './useChannelSelection';

export function ChannelChooser({ channels, ...props }: { channels: ChannelSelection; 'data-qa-id': string }) {
  // customized is true while at least one available channel is off, say two of three selected. The
  // button then looks active, and its label reads "Channels: 2 channels".
  const { available, linkChannels, selected, summary, customized, toggle } = channels;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant={customized ? 'secondary' : 'outline'}
            size="icon"
            aria-label={`Channels: ${summary}`}
            data-active={customized ? '' : undefined}
            {...props}
          />
        }
      >
        <Layers />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" width="rich" data-qa-id="environments-channel-chooser">
        <DropdownMenuGroup>
          <DropdownMenuLabel>Channels</DropdownMenuLabel>
          {available.map((channel) => {
            // Being named by the link changes the description of a channel such as acme, but not
            // that of defaults or conda-forge, which keep their own.
            const { title, badge, description } = channelDescription(channel, linkChannels.includes(channel));
            return (
              <DropdownMenuCheckboxItem
                key={channel}
                checked={selected.includes(channel)}
                onCheckedChange={() => toggle(channel)}
                data-qa-id={`environments-channel-option-${channel}`}
                className="py-1.5"
              >
                <span className="min-w-0">
                  <span className="flex items-center gap-2">
                    <span className="truncate">{title}</span>
                    {badge && <Badge variant="secondary">{badge}</Badge>}
                  </span>
                  <span className="block text-xs leading-snug text-muted-foreground">{description}</span>
                </span>
              </DropdownMenuCheckboxItem>
            );
          })}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
