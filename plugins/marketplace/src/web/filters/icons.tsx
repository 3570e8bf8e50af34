/*
 * Maps item types and categories to their icons. Types have a fixed table with colour and name,
 * while categories are free text and fall back to a general icon when they are not in the map.
 */
import { mergeClasses } from '@vorn/ui';
import {
  Bot,
  Briefcase,
  ChartLine,
  Code,
  Database,
  Globe,
  LayoutGrid,
  ListTodo,
  type LucideIcon,
  Palette,
  Plug,
  Search,
  Sparkles,
} from 'lucide-react';
import { createElement } from 'react';
import type { MarketplaceItemType } from '../../contracts';

/**
 * The Record type makes the compiler ask for an entry for each item type. The name is used only as
 * the spoken label of an icon that stands alone.
 */
const TYPE_ICONS: Record<MarketplaceItemType, { icon: LucideIcon; color: string; name: string }> = {
  agent: { icon: Bot, color: 'text-kind-emerald', name: 'Agent' },
  mcp: { icon: Plug, color: 'text-kind-sky', name: 'MCP' },
  skill: { icon: Sparkles, color: 'text-kind-amber', name: 'Skill' },
};

interface ItemTypeIconProps {
  type: MarketplaceItemType;
  /** Nothing beside the icon tells the type. */
  isAlone?: boolean;
  className?: string;
}

/** Only these icons have the colour of their type. */
export function ItemTypeIcon({ type, isAlone = false, className }: ItemTypeIconProps) {
  const { icon: Icon, color, name } = TYPE_ICONS[type];
  return (
    <Icon
      {...(isAlone && { role: 'img', 'aria-label': name })}
      className={mergeClasses('flex-none', color, className)}
    />
  );
}

/**
 * Keys have to be in lower case, because CategoryIcon lowers the category before it looks here:
 * "Data" finds the entry "data". Several categories may share an icon.
 */
const CATEGORY_ICONS = new Map<string, LucideIcon>([
  ['business', Briefcase],
  ['creative-media', Palette],
  ['data', Database],
  ['development', Code],
  ['engineering', Code],
  ['automation', ChartLine],
  ['observability', ChartLine],
  ['productivity', ListTodo],
  ['search', Search],
  ['knowledge', Search],
  ['research', Search],
  ['web-automation', Globe],
]);

/** Without a category: for all of them. */
export const CategoryIcon = ({ category = '' }: { category?: string }) =>
  createElement(CATEGORY_ICONS.get(category.toLowerCase()) ?? LayoutGrid, {
    className: 'flex-none text-muted-foreground',
  });
