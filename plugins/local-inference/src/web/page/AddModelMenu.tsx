/*
 * Offers the ways to add a model: one entry per catalog, and the import of a local GGUF file. The
 * menu keeps no data itself and only calls back, with the source of the chosen catalog or with
 * nothing for an import.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  ProviderLogo,
} from '@vorn/ui';
import { ChevronDown, FileBox, Library, Plus } from 'lucide-react';
import type { CatalogDescriptor } from '../../contracts';

interface AddModelMenuProps {
  /**
   * When empty, the catalog group goes away together with its separator, and only the import
   * remains.
   */
  catalogs: readonly CatalogDescriptor[];
  disabled: boolean;
  /**
   * Gets the catalog's `source`, which also serves as the React key and so must be unique in the
   * list.
   */
  onOpenCatalog: (source: string) => void;
  onImport: () => void;
}

/**
 * The logo is looked up by the catalog's icon, or by its title if it has none, with a library icon
 * as the fallback.
 */
export const AddModelMenu = ({ catalogs, disabled, onOpenCatalog, onImport }: AddModelMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger disabled={disabled} render={<Button size="sm" />}>
      <Plus data-icon="inline-start" />
      Add model
      <ChevronDown data-icon="inline-end" />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      {catalogs.length > 0 && (
        <>
          <DropdownMenuGroup>
            <DropdownMenuLabel>Catalog</DropdownMenuLabel>
            {catalogs.map(({ source, title, icon }) => (
              <DropdownMenuItem key={source} onClick={() => onOpenCatalog(source)}>
                <ProviderLogo provider={icon ?? title} variant="color" size={14} fallback={<Library />} />
                {title}
              </DropdownMenuItem>
            ))}
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuGroup>
        <DropdownMenuLabel>Import</DropdownMenuLabel>
        <DropdownMenuItem onClick={onImport}>
          <FileBox />
          Local GGUF
        </DropdownMenuItem>
      </DropdownMenuGroup>
    </DropdownMenuContent>
  </DropdownMenu>
);
