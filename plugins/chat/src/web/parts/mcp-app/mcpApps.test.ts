/*
 * Checks which record setMcpApps hands on to the message runtime, read back through
 * getMcpAppToolRefs. The record is module state, so it outlives a single test.
 */
import { expect, it } from 'vitest';
import { getMcpAppToolRefs } from '../../runtime/messages/toolCalls';
import { setMcpApps } from './mcpApps';

it('chats with the same apps go on with the same record of them, so that none converts its replies anew', () => {
  const metadata = { tools: ['draw'], resourceUri: 'ui://draw', serverId: 'pictures' };
  // A new array each time around the same metadata object, as two chats would bring it.
  const listOfChat = () => [{ key: 'acme/draw', metadata }] as unknown as Parameters<typeof setMcpApps>[0];
  setMcpApps(listOfChat());
  const apps = getMcpAppToolRefs();
  setMcpApps(listOfChat());
  expect(getMcpAppToolRefs()).toBe(apps);
  setMcpApps([]);
  // The earlier record still has its tool: a change puts a new map in place and does not empty the
  // old one.
  expect([...apps.keys(), ...getMcpAppToolRefs().keys()]).toEqual(['draw']);
});

it('of two apps for one tool the first counts', () => {
  const app = (resourceUri: string) => ({
    key: 'acme/draw',
    metadata: { tools: ['draw'], resourceUri, serverId: 'a' },
  });
  setMcpApps([app('ui://first'), app('ui://second')] as unknown as Parameters<typeof setMcpApps>[0]);
  expect([...getMcpAppToolRefs().values()]).toMatchObject([{ resourceUri: 'ui://first' }]);
});
