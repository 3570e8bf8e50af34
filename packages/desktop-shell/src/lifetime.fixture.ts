// A small program around the shell, for the test that kills it.
import { launchBrowser } from './launchBrowser';
import { startDesktopShell } from './startDesktopShell';

/**
 * The first argument after the script's path; the test finds the browser's lock in that folder.
 */
const [dataFolder = ''] = process.argv.slice(2);
const shell = startDesktopShell(await launchBrowser({ host: 'app.localhost', headless: true, dataFolder }), {
  application: { id: 'lifetime', name: 'Lifetime', version: '1.0.0', command: [] },
  onError: console.error,
  readStore: () => ({}),
});
// The test reads standard output, so the reason goes there as a line of its own.
shell.on('browser-lost', (reason) => console.log(reason));
shell.serve('app.localhost', () => new Response('<!doctype html>', { headers: { 'content-type': 'text/html' } }));
const window = await shell.openWindow({ title: 'Lifetime', width: 800, height: 600 });
await window.load('http://app.localhost/');
// Comes after the awaits above, so the browser runs by then.
console.log('ready');
