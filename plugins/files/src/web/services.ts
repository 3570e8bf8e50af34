import type { QueryClient } from '@tanstack/react-query';
import { type PluginSdk, requireObject } from '@vorn/kernel';
import type { ReadingService } from '@vorn/ui/reading/service';
import { createContext, use } from 'react';
import { documentsObject } from '../contracts';
import type { GoneFiles } from './registry/goneFiles';
import type { OpenFilesRegistry } from './registry/OpenFilesRegistry';

/** What all views of this plugin in a window share. */
export interface FilesServices {
  sdk: PluginSdk;
  queries: QueryClient;
  registry: OpenFilesRegistry;
  gone: GoneFiles;
  reading: ReadingService;
}

export const FilesServicesContext = createContext<FilesServices | null>(null);

export function useFilesServices(): FilesServices {
  const services = use(FilesServicesContext);
  if (!services) throw new Error('Views of files stand within a Files pane.');
  return services;
}

/** What reads and changes the files on disk. */
export const requireDocuments = ({ domainObjects }: Pick<PluginSdk, 'domainObjects'>) =>
  requireObject(domainObjects, documentsObject, 'Files are unavailable.').methods;

/** The key of a query about a folder. Everything that changes with its files begins so. */
export const folderQuery = (kind: 'workspace-list' | 'git-status', folder: string) => ['vorn.files', kind, folder];
