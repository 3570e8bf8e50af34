/*
 * Checks the list logic of the marketplace on plain values, with nothing rendered: rows and their
 * search, sections, names, parameters, the status of a place and the choice of places. The cases
 * share one fixture of catalog items, installations and an included item, and call the functions
 * directly. Expected rows are written in display order, so the comparisons check the sorting too.
 */
import { expect, test } from 'vitest';
import type { IncludedItem, InstalledItem, MarketplaceItem } from '../../contracts';
import { placesLabel, placesOf, possibleChoice } from '../install/installPlaces';
import { canInstallMore, mcpStatusAt } from './installations';
import { categoryLabel, firstSentence, installedOnlyItem, parametersFor } from './items';
import { buildCatalogRows, buildInstalledRows, groupRowsByCategory, type InstalledFilter } from './rows';

/**
 * The extra fields are spread last and so win over the defaults: a case can replace the plain text
 * content with a list of methods. The cast lets a fixture hold only what its case needs.
 */
const mcp = (id: string, name: string, category = 'data', more: object = {}) =>
  ({
    type: 'mcp',
    id,
    name,
    description: '',
    category,
    url: 'https://a.example',
    content: 'c',
    ...more,
  }) as MarketplaceItem;
/**
 * The workspace id alone decides the scope; without one the place is global and has no such key.
 */
const at = (id: string, workspaceId?: string): InstalledItem =>
  workspaceId ? { type: 'mcp', id, scope: 'workspace', workspaceId } : { type: 'mcp', id, scope: 'global' };
const target = (id: string) => ({ id, name: id.toUpperCase(), directory: `/${id}` });

/**
 * The names differ in case and number width on purpose: plain text order would put Item 10 before
 * item 2, while the rows are expected the other way round.
 */
const items = [mcp('b', 'Item 10'), mcp('a', 'item 2', 'web_automation', { author: 'Ada' })];
/**
 * Item a has two places and b has one. The last id is in no catalog entry, so its row must get a
 * name made from the id.
 */
const installed = [at('a'), at('a', 'one'), at('b', 'two'), at('my-mcp-server', 'one')];
const included: IncludedItem[] = [
  { type: 'agent', id: 'code', name: 'Code', description: '', category: 'Built-in', installedIn: 'Vorn' },
];
/**
 * Lets everything through; a case spreads only the fields that it changes over this.
 */
const all: InstalledFilter = { showUser: true, showBuiltIn: true, excludedWorkspaceIds: new Set() };

test.each([
  ['', {}, ['Code 0', 'item 2 2', 'Item 10 1', 'My mcp server 1']],
  ['', { showUser: false }, ['Code 0']],
  ['', { showBuiltIn: false, excludedWorkspaceIds: new Set(['one']) }, ['item 2 1', 'Item 10 1']],
  ['', { showBuiltIn: false, excludedWorkspaceIds: new Set(['two']) }, ['item 2 2', 'My mcp server 1']],
  [' ADA ', {}, ['item 2 2']],
  // What the search hides does not come back as something that the catalog does not know.
  ['mcp server', {}, ['My mcp server 1']],
])('installed: a search for %j with %j leaves %j', (search, filter, expected) => {
  // Excluding workspace one takes one of the two places of item a, which leaves the global one,
  // and the only place of my-mcp-server, whose row then disappears.
  const rows = buildInstalledRows({ items, installed, included }, search, { ...all, ...filter });
  expect(rows.map(({ item, installations }) => `${item.name} ${installations.length}`)).toEqual(expected);
});

// The catalog entry is called Code Reviewer and says Reads. In the first case both name and
// description differ, so the installed agent is shown as itself; in the second the equal name is
// enough to take the catalog entry.
test.each([
  ['Reviewer', 'Mine', 'Reviewer'],
  ['Code Reviewer', 'Changed by hand', 'Code Reviewer'],
])('installed: an agent %s that says %j is shown as %s', (name, description, shown) => {
  const reviewer = { type: 'agent', id: 'reviewer' } as const;
  const inCatalog = { ...mcp('reviewer', 'Code Reviewer'), ...reviewer, description: 'Reads.' } as MarketplaceItem;
  const listing = { items: [inCatalog], installed: [{ ...reviewer, scope: 'global' as const, name, description }] };
  const [row] = buildInstalledRows({ ...listing, included: [] }, '', all);
  expect(row?.item.name).toBe(shown);
});

test('the catalog shows every item with all its places, by category', () => {
  // An empty set of categories means no restriction. The installation that the catalog does not
  // know gets no row here.
  const sections = groupRowsByCategory(buildCatalogRows({ items, installed }, '', new Set()));
  expect(sections.map(({ label, rows }) => [label, rows.map(({ installations }) => installations.length)])).toEqual([
    ['Data', [1]],
    ['Web Automation', [2]],
  ]);
  expect(buildCatalogRows({ items, installed }, '', new Set(['data']))).toHaveLength(1);
});

test.each([
  ['DATA', 'Data'],
  ['creative-media', 'Creative Media'],
])('the category %s is called %s', (category, label) => {
  expect(categoryLabel(category)).toBe(label);
});

// The full stop in Node.js has no space after it and so ends nothing; spaces around the text are
// dropped.
test.each([
  ['Reads files. Then more.', 'Reads files.'],
  [' Works with Node.js and more ', 'Works with Node.js and more'],
])('%j begins with %j', (text, sentence) => {
  expect(firstSentence(text)).toBe(sentence);
});

test('an item that nobody knows is named after its id', () => {
  expect(installedOnlyItem(at('my-mcp-server')).name).toBe('My mcp server');
});

test('a method asks in its own way for what the server asks for anyway', () => {
  const parameters = [
    { name: 'Key', key: 'k' },
    { name: 'Mode', key: 'm' },
  ];
  // Shares the key k with a parameter of the server, so it takes that one's position, while Mode,
  // which the method does not mention, is kept.
  const own = { name: 'Docker key', key: 'k' };
  const item = mcp('a', 'A', 'data', { parameters, content: [{ name: 'Docker', content: 'c', parameters: [own] }] });
  expect(parametersFor(item, 'Docker')).toEqual([own, parameters[1]]);
  expect(parametersFor(item, undefined)).toEqual(parameters);
});

test('the state of a place is its own, else that of the selected workspace', () => {
  const connected = { status: 'connected' as const };
  const failed = { status: 'failed' as const, error: 'x' };
  // A state of a place's own is found by item id and workspace id, joined with a colon.
  const statuses = { mcpStatuses: { a: connected }, mcpInstallationStatuses: { 'a:one': failed } };
  expect(mcpStatusAt(at('a', 'one'), statuses, 'one')).toBe(failed);
  expect(mcpStatusAt(at('a', 'two'), statuses, 'two')).toBe(connected);
  expect(mcpStatusAt(at('a'), statuses, undefined)).toBe(connected);
  // The state held by item id alone stands in for a global place when no workspace is selected,
  // but not while workspace two is.
  expect(mcpStatusAt(at('a'), statuses, 'two')).toBeUndefined();
});

const targets = [target('one'), target('two')];

test.each([
  ['nowhere', [], true, 'all', 'All workspaces'],
  ['everywhere', [at('a')], true, ['two'], 'TWO'],
  ['everywhere and in the active one', [at('a'), at('a', 'two')], true, ['one'], 'ONE'],
  ['wherever it can be', [at('a'), at('a', 'one'), at('a', 'two')], false, [], 'Select a location'],
])('an item that is installed %s', (_where, installations: InstalledItem[], isMore, choice, label) => {
  expect(canInstallMore(installations, targets)).toBe(isMore);
  // Everywhere is asked for each time. It stays possible until there is a global installation;
  // then the active workspace two is proposed, or one if two has the item already, and at last
  // nothing.
  const possible = possibleChoice('all', { installations, targets, activeWorkspaceId: 'two' });
  expect(possible).toEqual(choice);
  expect(placesLabel(placesOf(possible, targets))).toBe(label);
});

test('a place that got the item meanwhile is chosen no more, the others stay in their order', () => {
  const surroundings = { installations: [at('a', 'one')], targets, activeWorkspaceId: undefined };
  // Workspace one already has the item and drops out, which leaves two.
  expect(possibleChoice(['two', 'one'], surroundings)).toEqual(['two']);
  expect(placesLabel(placesOf(['two', 'one'], targets))).toBe('2 workspaces');
});
