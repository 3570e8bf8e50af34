/*
 * Drives a real Chromium from two sides: `window` is the shell's view of a window, as the main
 * process has it, and `page` is Playwright's view of the same page, as its scripts and the person
 * have it. All tests but one share a single shell, and the path given to `openWindow` decides
 * whether the page holds frames. What crosses between processes arrives late, so results are
 * mostly awaited with `vi.waitFor`. Where something must not happen, a later event that does
 * happen often marks the moment to look.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import type { ShellPort } from './DesktopShell';
import type { PageBridge } from './page/PageBridge';
import { APP, startTestShell, type TestShell } from './testing/startTestShell';

// What the program relies on in Chromium. When a new version breaks something, this says what.

declare const desktopShell: PageBridge;

/**
 * Shared by the tests. Two of them restart it midway, after which pages from before the restart
 * are no longer used.
 */
let program: TestShell;

beforeAll(async () => {
  // Paths that begin with `/framed` nest three hosts: app holds outer, and outer holds inner.
  // Other paths give a page without frames. The message `page loaded` goes out on each load, so a
  // test can tell by it that the bridge works again.
  program = await startTestShell({
    // Each frame takes a process of its own.
    'app.localhost': (path) => `<title>Own title</title><button>Main</button>
      ${path.startsWith('/framed') ? '<iframe src="http://outer.localhost/"></iframe>' : ''}
      <script>desktopShell.send('page loaded')</script>`,
    'outer.localhost': '<iframe src="http://inner.localhost/"></iframe>',
    'inner.localhost': `<input><button onclick="top.location = 'http://inner.localhost/taken'">Take the window</button>`,
  });
});
afterAll(() => program.close());

test('a window shows its page under the given title, with its arguments', async () => {
  const { window, page } = await program.openWindow('first', { arguments: ['--id=7'] });
  // The document calls itself "Own title", so the title given to the window has won.
  expect(await page.title()).toBe('A window');
  expect(await page.evaluate(() => desktopShell.arguments)).toEqual(['--id=7']);
  expect(await window.getBounds()).toMatchObject({ width: 900, height: 700 });
  await page.evaluate(() => (document.title = 'Something else'));
  await vi.waitFor(async () => expect(await page.title()).toBe('A window'));
  // A page renames its window through this attribute. The title that it sets afterwards still
  // loses, now to the new name.
  await page.evaluate(() => {
    document.documentElement.dataset['windowTitle'] = 'Renamed';
    document.title = 'Something else';
  });
  await vi.waitFor(async () => expect(await page.title()).toBe('Renamed'));
  // The browser reads such a title back otherwise than it was given.
  await page.evaluate(() => {
    // Reading `document.title` trims blanks at the ends and joins runs of blanks, tabs and line
    // breaks into one blank. Whoever compares it with the text as given never finds them equal,
    // and could go on setting it for ever.
    document.documentElement.dataset['windowTitle'] = ' Two  blanks,\ttwo\nlines\u0001';
    document.title = 'Something else';
  });
  // The end is left open because the control character is no blank and may remain there.
  await vi.waitFor(async () => expect(await page.title()).toMatch(/^Two blanks, two lines/));
  await window.close();
});

test('requests are answered, failures keep their message, and messages arrive in order both ways', async () => {
  const { window, page } = await program.openWindow('messages');
  // The thrown error has to reach the page as a rejection with the same message.
  window.setRequestHandler((channel, payload) => {
    if (channel === 'fail') throw new Error('The disk is full.');
    return { channel, payload, at: new Date(5) };
  });
  // The page itself looks at the answer, before the test tool carries anything over. JSON would
  // have made a string of the date and dropped the key whose value is undefined.
  const answers = await page.evaluate(async () => {
    const answer = (await desktopShell.request('ask', { absent: undefined })) as { at: Date; payload: object };
    const failure = await desktopShell.request('fail').catch((error: Error) => error.message);
    return { time: answer.at.getTime(), keys: Object.keys(answer.payload), failure };
  });
  expect(answers).toEqual({ time: 5, keys: ['absent'], failure: 'The disk is full.' });

  const received: unknown[] = [];
  window.on('message', (channel, payload) => received.push([channel, payload]));
  await page.evaluate(() => [1, 2, 3].forEach((number) => desktopShell.send('count', number)));
  await vi.waitFor(() =>
    expect(received).toEqual([
      ['count', 1],
      ['count', 2],
      ['count', 3],
    ]),
  );

  // These may reach the page before it listens, as its listener comes with the next call. They
  // have to be kept until then, or the promise below would never settle.
  for (const number of [1, 2, 3]) window.send('back', number);
  const heard = await page.evaluate(async () => {
    const numbers: unknown[] = [];
    await new Promise<void>((resolve) => {
      desktopShell.onMessage((_channel, payload) => {
        // `push` returns the new length, so the third message ends the wait.
        if (numbers.push(payload) === 3) resolve();
      });
    });
    return numbers;
  });
  expect(heard).toEqual([1, 2, 3]);
  await window.close();
});

test('a port carries bytes, and either end learns that the other closed', async () => {
  const { window, page } = await program.openWindow('port');
  const ports: { name: string; port: ShellPort; messages: unknown[]; isClosed: boolean }[] = [];
  // So many bytes take as long as they take.
  const haveCome = new Promise<void>((resolve) => {
    // Listens before the page opens its ports, so that neither is missed.
    window.on('port', (name, _payload, port) => {
      const entry = { name, port, messages: [] as unknown[], isClosed: false };
      ports.push(entry);
      port.onClose(() => (entry.isClosed = true));
      port.onMessage((message) => {
        entry.messages.push(message);
        // Settles when both ports have brought something, not when one has brought two messages.
        if (ports.filter(({ messages }) => messages.length > 0).length === 2) resolve();
      });
    });
  });
  await page.evaluate(() => {
    // The names say which side will close the port later.
    for (const name of ['by the page', 'by the main process']) {
      const { port1, port2 } = new MessageChannel();
      desktopShell.openPort(name, null, port2);
      // Posted right after the port is handed over, without waiting for the main process to take
      // it. 20 million bytes must arrive whole all the same.
      port1.postMessage({ name, bytes: new Uint8Array(20_000_000).fill(7) });
      port1.onmessage = ({ data }) => {
        if (data === 'close') port1.close();
      };
      // A message port gets this event when its other end closes, not when it is closed itself.
      port1.addEventListener('close', () => desktopShell.send('closed', name));
    }
  });
  await haveCome;
  // Only the counts: else a failure would describe the messages, for ten seconds and more.
  expect(ports.map(({ messages }) => messages.length)).toEqual([1, 1]);
  for (const { name, messages } of ports) {
    const message = messages[0] as { name: string; bytes: Uint8Array };
    expect(message.name).toBe(name);
    expect(message.bytes.length).toBe(20_000_000);
    // Compares the bytes as one block, which gives a plain yes or no instead of a description of
    // millions of numbers.
    expect(Buffer.from(message.bytes).equals(Buffer.alloc(20_000_000, 7))).toBe(true);
  }

  const closedInPage: unknown[] = [];
  window.on('message', (_channel, name) => closedInPage.push(name));
  const portNamed = (name: string) => ports.find((entry) => entry.name === name)!;
  portNamed('by the page').port.postMessage('close');
  portNamed('by the main process').port.close();
  // Both entries count as closed: `onClose` also runs on the side that called `close` itself.
  await vi.waitFor(() => expect(ports.every(({ isClosed }) => isClosed)).toBe(true));
  // The page closed the other port itself and so gets no event for that one.
  await vi.waitFor(() => expect(closedInPage).toEqual(['by the main process']));
  await window.close();
});

// The page hands its end on to a frame, so the port has to live and end with that frame, not with
// the page that opened it.
test('a port ends with the frame that holds its other end', async () => {
  const { window, page } = await program.openWindow('framed/frame-port');
  const closed = new Promise<void>((resolve) => window.on('port', (_name, _payload, port) => port.onClose(resolve)));
  await page.evaluate(() => {
    const { port1, port2 } = new MessageChannel();
    desktopShell.openPort('frame', null, port2);
    document.querySelector('iframe')!.contentWindow!.postMessage('take it', '*', [port1]);
  });
  // A round trip into the frame. Without it the frame could be gone before the port has arrived
  // there.
  await page.frames()[1]!.evaluate(() => 'the frame has received it by now');
  // Nobody calls `close` here; removing the frame is all that ends the port.
  await page.evaluate(() => document.querySelector('iframe')!.remove());
  await closed;
  await window.close();
});

test('keys that programs use as well never open the developer tools', async () => {
  const { window, page } = await program.openWindow('tools');
  await page.evaluate(() => {
    const left: string[] = [];
    Object.assign(globalThis, { left });
    // Notes the keys that nobody has prevented by the time they reach the window.
    addEventListener('keydown', (event) => event.defaultPrevented || left.push(event.code));
  });
  // Single letters are pressed with Control and Shift, so `J` becomes `Control+Shift+J`, while
  // `F12` is pressed alone.
  for (const key of ['J', 'C', 'F12']) await page.keyboard.press(key.length > 1 ? key : `Control+Shift+${key}`);
  const left = await page.evaluate(() => (globalThis as unknown as { left: string[] }).left);
  // The modifiers themselves do arrive and are left out. Of the three keys the page gets just F12,
  // which programs may use for their own ends.
  expect(left.filter((code) => !/Control|Shift/.test(code))).toEqual(['F12']);
  await window.close();
});

test('keys pressed in a frame of a frame are reported once, and neither pages nor the browser act on them', async () => {
  const { window, page } = await program.openWindow('framed/keys');
  // The innermost frame comes last; the failing `expect` makes `waitFor` look again until it is
  // there.
  const inner = await vi.waitFor(() => {
    const frame = page.frames().find((frame) => frame.url() === 'http://inner.localhost/');
    expect(frame).toBeDefined();
    return frame!;
  });
  const pressed: string[] = [];
  let isReady = false;
  // F4 is a probe that is kept out of the list, since it may have to be pressed several times.
  window.on('chord', (chord) => (chord === 'F4' ? (isReady = true) : pressed.push(chord)));
  const chords = ['Ctrl+KeyW', 'Ctrl+KeyT', 'Ctrl+KeyN', 'Ctrl+KeyR', 'F5'];
  window.setChords(['F4', ...chords]);
  await inner.click('input');
  // The frames learn of them on ways of their own.
  await vi.waitFor(async () => {
    // Pressed with the focus in the inner frame, so an answer proves that this very frame knows
    // the chords.
    await page.keyboard.press('F4');
    expect(isReady).toBe(true);
  });
  await inner.evaluate(() => {
    const seen: string[] = [];
    Object.assign(globalThis, { seen });
    // Listens in the capture phase, ahead of other listeners in the page, so it would notice a
    // chord that is let through.
    addEventListener('keydown', ({ code }) => seen.push(code), true);
  });
  // Playwright says `Control` where the shell says `Ctrl`: `Ctrl+KeyW` is pressed as
  // `Control+KeyW`, and `F5` stays as it is.
  for (const chord of [...chords, 'KeyA']) await page.keyboard.press(chord.replace('Ctrl', 'Control'));
  // Each chord once and in order, although three nested pages could have reported it.
  await vi.waitFor(() => expect(pressed).toEqual(chords));
  // Four of the five chords use Ctrl, whose own key press reaches the page four times. W, T, N, R
  // and F5 do not; A is no chord and does.
  expect(await inner.evaluate(() => (globalThis as unknown as { seen: string[] }).seen)).toEqual([
    ...Array.from({ length: 4 }, () => 'ControlLeft'),
    'KeyA',
  ]);
  // Ctrl+N and Ctrl+T opened no window. This also counts on earlier tests having closed theirs.
  expect(program.shell.windows).toHaveLength(1);

  // Ctrl+K is not on the list, so after loading again the count has to stay at five.
  await window.reload();
  await page.click('button');
  await page.keyboard.press('Control+KeyK');
  expect(pressed).toHaveLength(chords.length);
  await window.close();
});

test('a page that listens has its own chords before the next key, and held keys repeat only some of them', async () => {
  const { window, page } = await program.openWindow('framed/own-keys');
  const seen: string[] = [];
  // Chords and ordinary keys are told through the same function, so one list shows their order.
  await page.exposeFunction('tell', (key: string) => seen.push(key));
  await page.evaluate(() => {
    const { tell } = globalThis as unknown as { tell: (key: string) => void };
    desktopShell.onChord((chord) => tell(`chord ${chord}`));
    addEventListener('keydown', ({ key }) => tell(key));
  });
  const reported: string[] = [];
  window.on('chord', (chord) => reported.push(chord));
  // A held F3 is reported again and again, a held F2 once.
  window.setChords(['F2', 'F3', 'F4'], { repeatable: ['F3'] });
  await vi.waitFor(async () => {
    await page.keyboard.press('F4');
    expect(seen).toContain('chord F4');
  });
  // The keys are pressed without being released, so a second press of the same key counts as a
  // repeat.
  for (const key of ['F2', 'F2', 'a', 'F3', 'F3', 'b']) await page.keyboard.down(key);
  await vi.waitFor(() => expect(seen).toContain('b'));
  // The probe may have been pressed more than once, so the list starts after its last chord. Of
  // F2, F2, a, F3, F3, b the second F2 is swallowed: it is neither a chord nor a key for the page.
  const heard = seen.slice(seen.lastIndexOf('chord F4') + 1);
  expect(heard).toEqual(['chord F2', 'a', 'chord F3', 'chord F3', 'b']);

  // So it does with those that are pressed in a frame, whose own page cannot press them.
  seen.length = 0;
  const field = page.frameLocator('iframe').frameLocator('iframe').locator('input');
  await field.click();
  // A frame's page sends the top page something that looks like a chord. It must not pass for one:
  // of F3 and the F4 that is really pressed, F4 alone may arrive.
  await field.evaluate(() => top!.postMessage({ chord: 'F3' }, '*'));
  await page.keyboard.press('F4');
  await vi.waitFor(() => expect(seen).toEqual(['chord F4']));
  // Where the page listens for chords itself, the window does not report them as well.
  expect(reported).toEqual([]);
  await window.close();
});

test('a key that an input method takes for a word on its way is no chord', async () => {
  const { window, page } = await program.openWindow('framed/words');
  await page.evaluate(() => document.body.append(document.createElement('textarea')));
  await page.click('textarea');
  const pressed: string[] = [];
  window.on('chord', (chord) => pressed.push(chord));
  window.setChords(['F4', 'Ctrl+KeyQ']);
  // The probe shows that the chords are in force; otherwise a missing chord later on would prove
  // nothing.
  await vi.waitFor(async () => {
    await page.keyboard.press('F4');
    expect(pressed).toContain('F4');
  });
  pressed.length = 0;
  // Playwright's keyboard has no keys that an input method holds back, so they are sent through
  // the protocol.
  const client = await page.context().newCDPSession(page);
  // Begins a word that is not yet finished, as an input method does after the first letter.
  await client.send('Input.imeSetComposition', { text: 'n', selectionStart: 1, selectionEnd: 1 });
  // Ctrl+A on a French keyboard.
  const key = { key: 'Process', code: 'KeyQ', windowsVirtualKeyCode: 229, modifiers: 2 };
  // By its code and modifier this is the chord `Ctrl+KeyQ`. The key `Process` says that the input
  // method has taken it.
  await client.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
  await client.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  // Comes after the key in question. Once F4 is reported, a chord for that key would have been
  // reported, too.
  await page.keyboard.press('F4');
  await vi.waitFor(() => expect(pressed).toEqual(['F4']));
  await window.close();
});

test('a window stays while its closing is refused, and goes when it is allowed', async () => {
  const { window, page } = await program.openWindow('close');
  // Three refusals, then leave to close. Several in a row show that a refusal does not use up the
  // question.
  const answers = [false, false, false, true];
  let asked = 0;
  window.setCloseHandler(() => answers[asked++]!);
  for (const times of [1, 2, 3]) {
    // With this option the page is asked first, as when a person closes the window; without it the
    // page would go unasked.
    await page.close({ runBeforeUnload: true });
    await vi.waitFor(() => expect(asked).toBe(times));
    // The page still computes, so it has outlived the refusal and does not merely look open.
    expect(await page.evaluate(() => 1 + 1)).toBe(2);
  }
  const closed = new Promise<void>((resolve) => window.on('closed', resolve));
  await page.close({ runBeforeUnload: true });
  await closed;
  expect(program.shell.windows).not.toContain(window);
});

test('a page that loads again, whoever wants it, does not ask to close the window', async () => {
  const { window, page } = await program.openWindow('reload');
  // Refuses whenever it is asked, and counts the questions.
  const ask = vi.fn(() => false);
  window.setCloseHandler(ask);
  const loaded = new Promise((resolve) => window.on('loaded', resolve));
  // Loading again is tried in three ways: by the page, by the shell and by the test tool.
  await page.evaluate(() => location.reload());
  await loaded;
  await window.reload();
  await page.reload();
  // Until then Chromium asks the page nothing.
  const isAsked = () => page.waitForFunction(() => navigator.userActivation.hasBeenActive);
  // A busy page hears late that it is to load again.
  await isAsked();
  // The timer lets this call return before the page blocks for 1.5 seconds, so that the reload
  // below meets a busy page.
  await page.evaluate(() => {
    setTimeout(() => {
      const end = Date.now() + 1500;
      while (Date.now() < end);
    });
  });
  await page.reload();
  expect(ask).not.toHaveBeenCalled();
  // Loading again gave a new document that has to become active anew before closing it can raise a
  // question.
  await isAsked();
  await page.close({ runBeforeUnload: true });
  // The counterpart: the handler does work, so its silence during the reloads meant something.
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce());
  await window.close();
});

test('links that lead out open nothing and are handed over', async () => {
  const { window, page } = await program.openWindow('framed/links');
  const links: string[] = [];
  window.on('link', (url) => links.push(url));
  await page.evaluate(() => {
    open('https://example.com/opened');
    document.body.insertAdjacentHTML('beforeend', '<a href="https://example.com/blank" target="_blank">b</a>');
    document.body.insertAdjacentHTML('beforeend', '<a href="mailto:someone@example.com">m</a>');
    // Clicks both links in the order in which they were added, the blank one before the mail
    // address.
    document.querySelectorAll('a').forEach((link) => link.click());
    // The last of the four ways: the page itself tries to leave, and its address is handed over
    // instead.
    location.href = 'https://example.com/left';
  });
  await vi.waitFor(() =>
    expect(links).toEqual([
      'https://example.com/opened',
      'https://example.com/blank',
      'mailto:someone@example.com',
      'https://example.com/left',
    ]),
  );
  const ask = vi.fn(() => true);
  window.setCloseHandler(ask);
  // Here a frame two levels down tries to replace the whole window.
  await page.frameLocator('iframe').frameLocator('iframe').getByRole('button').click();
  await vi.waitFor(() => expect(links.at(-1)).toBe('http://inner.localhost/taken'));
  // A refused departure is not an attempt to close the window.
  expect(ask).not.toHaveBeenCalled();
  expect(page.url()).toBe(`${APP}framed/links`);
  await window.close();
});

test('a sandboxed frame opens no address, whoever clicks, and does not take the keyboard', async () => {
  const { window, page } = await program.openWindow('sandboxed');
  const links: string[] = [];
  window.on('link', (url) => links.push(url));
  // A document that acts without the person: it clicks its own link and calls `open` as soon as it
  // runs.
  const html = (name: string) => `<a href="https://example.com/${name}" target="_blank">${name}</a><script>
    document.querySelector('a').click(); open('https://example.com/opened')</script>`;
  await page.evaluate((inner) => {
    document.body.innerHTML = '<input>';
    document.querySelector('input')?.focus();
    const frame = document.createElement('iframe');
    // Scripts may run, but popups are not among the rights that the sandbox grants.
    frame.setAttribute('sandbox', 'allow-scripts');
    // Forbids the frame to take the focus by script while nobody has clicked in it.
    frame.allow = "focus-without-user-activation 'none'";
    // The frame puts a further frame inside itself. The inner text contains a closing script tag,
    // which would end the outer script early, so each `<` is written as an escape that the script
    // reads back as the same character.
    frame.srcdoc = `${inner}<input id="field"><script>
      const frame = document.createElement('iframe'); frame.srcdoc = ${JSON.stringify(inner).replaceAll('<', '\\u003c')};
      document.body.append(frame); document.getElementById('field').focus(); setTimeout(() => parent.postMessage('ready', '*'), 300)</script>`;
    // Listens before the frame is added, whose message comes 300 ms after its attempts to open
    // links and take the focus.
    const ready = new Promise((resolve) => addEventListener('message', resolve, { once: true }));
    document.body.append(frame);
    return ready;
  }, html('inner'));
  // Goes to whatever has the focus: the page's own input, unless the frame has taken it.
  await page.keyboard.type('typed');
  expect(await page.locator('input').inputValue()).toBe('typed');
  const frame = page.frameLocator('iframe');
  await frame.getByRole('link').click();
  // The middle button opens a new tab by other means than a plain click, so it is tried as well.
  await frame.getByRole('link').click({ button: 'middle' });
  await page.evaluate(() => open('https://example.com/own'));
  // The page's own `open` comes last and is the sole entry, so none of the frame's attempts was
  // handed over.
  await vi.waitFor(() => expect(links).toEqual(['https://example.com/own']));
  await window.close();
});

test('a link to nowhere leaves the page where it is', async () => {
  const { window, page } = await program.openWindow('nowhere');
  // The first would lead to another document, the second would load the page again, and the third
  // moves within the page.
  await page.evaluate(() => {
    document.body.innerHTML = '<a href="src/file.ts">A file</a> <a href="">Nothing</a> <a href="#end">The end</a>';
  });
  for (const name of ['A file', 'Nothing', 'The end']) await page.getByText(name).click();
  await vi.waitFor(() => expect(page.url()).toBe(`${APP}nowhere#end`));
  // The links were written by script and would be missing had the page been loaded again.
  expect(await page.getByText('A file').count()).toBe(1);
  await window.close();
});

// Rewriting a document with `document.open` drops its event listeners, so the lock has to hold
// without relying on those in the page.
test.each([
  ['by script', `location.href = 'http://inner.localhost/other'`],
  ['by a link', `document.body.innerHTML = '<a href="/other">x</a>'; document.querySelector('a').click()`],
  [
    'after its document was written anew',
    `document.open(); document.write('<p>'); document.close(); location = '/other'`,
  ],
])('a locked page cannot leave its frame %s', async (_way, script) => {
  const outer = 'http://outer.localhost/';
  const { window, page } = await program.openWindow('framed/locked', { lockedPages: () => [outer] });
  const frame = page.frames()[1]!;
  // The attempt may cut off the answer to its own evaluation; what counts is where the frame ends
  // up.
  await frame.evaluate(script).catch(() => {});
  // Moving within the page stays allowed. It also shows that the document still runs after the
  // attempt.
  await frame.evaluate(() => (location.hash = 'within'));
  expect(frame.url()).toBe(`${outer}#within`);
  // The owner's `src` is untouched, so the frame was not turned to another address from outside
  // either.
  expect(await page.evaluate(() => document.querySelector('iframe')!.src)).toBe(outer);
  await window.close();
});

test('files that are dropped or chosen come with their paths, and a folder is known as one', async () => {
  const { window, page } = await program.openWindow('files');
  await page.evaluate(() => {
    document.body.innerHTML = '<input type="file"><div style="height: 200px">Here</div>';
    const pathOf = (file: File | null) => file && desktopShell.pathOfFile(file);
    document.querySelector('input')!.onchange = (event) =>
      desktopShell.send('chosen', Array.from((event.target as HTMLInputElement).files!, pathOf));
    const target = document.querySelector('div')!;
    // Without this the browser takes the element for no drop target and fires no `drop`.
    target.ondragover = (event) => event.preventDefault();
    target.ondrop = (event) => {
      // The items can be read just while the event is handled, so path and kind are taken at once.
      const items = Array.from(event.dataTransfer!.items);
      desktopShell.send(
        'dropped',
        items.map((item) => [pathOf(item.getAsFile()), item.webkitGetAsEntry()?.isDirectory]),
      );
    };
  });
  const seen: unknown[] = [];
  window.on('message', (_channel, files) => void seen.push(files));
  // This test's own file and folder serve as the things that are dropped.
  const { filename: path, dirname: folder } = import.meta;
  const client = await page.context().newCDPSession(page);
  const { result } = await client.send('Runtime.evaluate', { expression: `document.querySelector('input')` });
  // Sets the file as if the person had chosen it, without a dialog, and fires the input's
  // `change`.
  await client.send('DOM.setFileInputFiles', { objectId: result.objectId!, files: [path] });
  await vi.waitFor(() => expect(seen).toEqual([[path]]));

  const { x, y } = (await page.locator('div').boundingBox())!;
  const data = { items: [], files: [path, folder], dragOperationsMask: 1 };
  // A drop has to be led in: the target must have accepted the drag before. The point lies 5
  // pixels inside the element's corner.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await client.send('Input.dispatchDragEvent', { type, x: x + 5, y: y + 5, data });
  }
  const dropped = [
    [path, false],
    [folder, true],
  ];
  await vi.waitFor(() => expect(seen).toEqual([[path], dropped]));
  await window.close();
});

test('a crashed page is reported and comes back with its bridge', async () => {
  const { window, page } = await program.openWindow('crash');
  const crashed = new Promise<void>((resolve) => window.on('crashed', resolve));
  const client = await page.context().newCDPSession(page);
  // The page dies before it can answer, so the call may fail and its failure is ignored.
  client.send('Page.crash').catch(() => {});
  await crashed;
  // Listens before the reload, since the page sends its message while it loads.
  const heard = new Promise((resolve) => window.on('message', (channel) => resolve(channel)));
  await window.reload();
  // This message travels over the bridge, so its arrival shows that the bridge is back and not
  // just the page.
  expect(await heard).toBe('page loaded');
  await window.close();
});

test('a page whose connection breaks begins anew, and has its bridge again', async () => {
  // The spy lets the calls through and merely remembers them. That gives the test the sockets it
  // could not reach otherwise.
  const upgrades = vi.spyOn(WebSocketServer.prototype, 'handleUpgrade');
  const { window, page } = await program.openWindow('cut-off');
  window.setRequestHandler(() => 'here');
  const ask = async () => expect(await page.evaluate(() => desktopShell.request('where'))).toBe('here');
  await ask();
  // The latest upgrade belongs to the page just opened, and its second argument is the socket.
  // Destroying that breaks the connection without a farewell.
  upgrades.mock.lastCall?.[1].destroy();
  // A request over the broken connection has to fail rather than wait for ever.
  await expect(ask()).rejects.toThrow();
  // Asks again until the page has begun anew and its bridge answers.
  await vi.waitFor(ask);
  await window.close();
});

test('a page that hangs can be ended, and comes back', async () => {
  const { window, page } = await program.openWindow('hanging');
  const crashed = new Promise<void>((resolve) => window.on('crashed', resolve));
  // The endless loop starts from a timer, so that this call can still return.
  await page.evaluate(() => {
    setTimeout(() => {
      for (;;);
    });
  });
  window.endPage();
  // Ending the page is reported like a crash, so whoever handles crashes needs nothing further.
  await crashed;
  await window.reload();
  await window.close();
});

test('a frame whose process has ended is loaded anew, and its owner hears of that', async () => {
  const { window, page } = await program.openWindow('framed/lost-frame');
  const heard: string[] = [];
  window.on('message', (channel) => heard.push(channel));
  await page.evaluate(() => {
    // An iframe has no `crash` event of its own in the browser; the owner hears of it through the
    // shell.
    const frame = document.querySelector('iframe')!;
    for (const event of ['crash', 'load']) frame.addEventListener(event, () => desktopShell.send(event));
  });
  const frame = await page.context().newCDPSession(page.frames()[1]!);
  // It has no time left to answer this, and the test tool takes the whole page for lost.
  frame.send('Page.crash').catch(() => {});
  // First the loss, then the new load, which nobody in the test asked for.
  await vi.waitFor(() => expect(heard).toEqual(['crash', 'load']));
  await window.close();
});

test('windows share their storage, and a restart on another port finds what was written last', async () => {
  const first = await program.openWindow('storage-1');
  const second = await program.openWindow('storage-2');
  const read = (page: Page) => page.evaluate(() => [localStorage.getItem('greeting'), localStorage.getItem('passing')]);
  await first.page.evaluate(() => {
    localStorage.setItem('greeting', 'hello');
    localStorage.setItem('passing', 'x');
  });
  await vi.waitFor(async () => expect(await read(second.page)).toEqual(['hello', 'x']));
  // Removed by the other window than the one that wrote it, so both have to end up in the same
  // record.
  await second.page.evaluate(() => localStorage.removeItem('passing'));

  // Chromium itself writes it seconds later. The shell has it before, so that it outlives being killed.
  const stored = () => JSON.parse(readFileSync(join(program.dataFolder, 'page-storage.json'), 'utf8')) as object;
  // A removed key is kept as `null` and not left out, so the removal itself is on record.
  await vi.waitFor(() => expect(stored()).toMatchObject({ greeting: 'hello', passing: null }));
  await program.restart();
  const { window, page } = await program.openWindow('storage-3');
  // The restart must not bring back the key that was removed shortly before.
  expect(await read(page)).toEqual(['hello', null]);
  await window.close();
});

test('all windows are zoomed alike, also after a restart', async () => {
  const open = async (path: string) => {
    const opened = await program.openWindow(path);
    // The keys for zooming work through the menu's roles, so each window is given them.
    opened.window.setApplicationMenu(
      (['resetZoom', 'zoomIn', 'zoomOut'] as const).map((role) => ({ type: 'role', role })),
    );
    return opened;
  };
  const ratio = (page: Page) => page.evaluate(() => devicePixelRatio);
  const [{ page: first }, { page: second }] = [await open('zoom-1'), await open('zoom-2')];
  // Only the last step leads to where it ends.
  for (const key of ['Minus', 'Equal', 'Equal', 'Equal']) await first.keyboard.press(`Control+${key}`);
  // One step down and three up: 1, 0.9, 1, 1.1, 1.25. No step on the way equals the last, and the
  // second window follows although all keys went to the first.
  await vi.waitFor(async () => expect([await ratio(first), await ratio(second)]).toEqual([1.25, 1.25]));

  await program.restart();
  const { window, page } = await open('zoom-3');
  // Read before any key is pressed, so the value can only come from before the restart.
  expect(await ratio(page)).toBe(1.25);
  await page.keyboard.press('Control+0');
  await vi.waitFor(async () => expect(await ratio(page)).toBe(1));
  await window.close();
});

test('a page that the browser opened before there was a window gets its bridge late, and keeps what it did', async () => {
  // The page copes with both cases: the bridge is there already, or it comes later and the event
  // `desktopshell` tells of it.
  const script = `const meet = () => desktopShell.send('met');
    if (globalThis.desktopShell) meet();
    else addEventListener('desktopshell', meet);
    globalThis.before = 'kept'`;
  // Needs a shell of its own, because the first page is given when the browser starts, before any
  // window is opened.
  const early = await startTestShell({ 'app.localhost': `<script>${script}</script>` }, { firstPage: `${APP}early` });
  const window = await early.shell.openWindow({ title: 'Early', width: 900, height: 700, arguments: ['--id=1'] });
  const heard: string[] = [];
  window.on('message', (channel) => heard.push(channel));
  // The page is already at this address. It gets its bridge in place, so `met` is heard once and
  // not a second time.
  await window.load(`${APP}early`);
  await vi.waitFor(() => expect(heard).toEqual(['met']));
  const page = await vi.waitFor(() => early.findPage(`${APP}early`));
  // The arguments belong to the window, which came after the page, and have reached it
  // nevertheless.
  expect(await page.evaluate(() => [Reflect.get(globalThis, 'before'), ...desktopShell.arguments])).toEqual([
    'kept',
    '--id=1',
  ]);
  expect(await page.title()).toBe('Early');
  await window.reload();
  // The second `met` comes from the reload, where the script runs from the beginning.
  await vi.waitFor(() => expect(heard).toEqual(['met', 'met']));
  await early.close();
});

test('a worker runs without a test tool that would let it go', async () => {
  const { window, page } = await program.openWindow('worker');
  const messages: string[] = [];
  window.on('message', (channel) => messages.push(channel));
  // The worker is started by a message from the shell, so that nothing has to be evaluated in the
  // page once the test tool has gone.
  await page.evaluate(() =>
    desktopShell.onMessage(() => {
      const worker = new Worker(URL.createObjectURL(new Blob(["postMessage('')"])));
      worker.onmessage = () => desktopShell.send('worker runs');
    }),
  );
  // A test tool may hold new workers until it lets them go. From here on the test uses the shell's
  // side alone.
  await program.leave();
  window.send('start');
  await vi.waitFor(() => expect(messages).toContain('worker runs'));
  await window.close();
});
