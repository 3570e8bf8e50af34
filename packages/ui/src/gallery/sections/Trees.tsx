/*
 * Shows a file tree built from a fixed list of paths, with folders open at first, one file
 * selected and a few git states. Below it, a row of file icons is chosen by path alone,
 * independent of the tree's model.
 */
import { FileIcon, FileTree, useFileTreeModel } from '../../trees';
import { Section } from '../Sheet';

/**
 * The selected path and those in `gitStatus` repeat entries of this list as plain strings, so a
 * path renamed here must be renamed there too.
 */
const PATHS = [
  '.github/workflows/test.yml',
  'data/prices-2025.csv',
  'data/prices-2026.csv',
  'docs/prices.md',
  'docs/settings.md',
  'src/prices/importPrices.ts',
  'src/prices/index.ts',
  'src/server.ts',
  'analysis.ipynb',
  'package.json',
  'README.md',
];

export function Trees() {
  const model = useFileTreeModel({
    paths: PATHS,
    initialExpansion: 'open',
    initialSelectedPaths: ['src/prices/importPrices.ts'],
    gitStatus: [
      { path: 'data/prices-2026.csv', status: 'untracked' },
      { path: 'docs/prices.md', status: 'modified' },
      { path: 'src/prices/importPrices.ts', status: 'modified' },
      { path: 'src/server.ts', status: 'deleted' },
    ],
  });
  return (
    <Section title="Files">
      <div className="flex h-96 w-64 flex-col rounded-lg border py-2">
        <FileTree model={model} aria-label="Files" />
      </div>
      <div className="flex items-center gap-2">
        {['notes.ipynb', 'prices.parquet', 'main.py', 'unknown'].map((path) => (
          <span key={path} className="flex items-center gap-1.5">
            <FileIcon path={path} /> {path}
          </span>
        ))}
      </div>
    </Section>
  );
}
