/*
 * Runs the whole shell with a real browser against two small sites on this machine, and checks
 * guests from both ends: the state that the shell keeps of them, and the messages that a view in a
 * window gets. `beforeAll` starts the sites before the shell, whose flags need a port. A test
 * opens a guest by way of `openView`, which leaves a `guestView` in the window, and `tell` and
 * `click` speak to the one that was opened last. Pages answer by changing their title, so a test
 * can wait for `state.title`.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Guest, GuestState } from '../DesktopShell';
import { startTestShell, type TestShell } from '../testing/startTestShell';
import { SILENCE_MS } from './GuestQuestions';
import type { GuestMessage, GuestOpening, Loss, MouseMessage, ViewMessage } from './messages';

let program: TestShell;
/**
 * The window that `tell`, `click` and `countPictures` speak to. A test that opens another window
 * has to evaluate in the page of that one itself.
 */
let page: Page;
let site: Server;
let origin: string;
/** A site of the internet, as far as the browser knows. */
let stranger: Server;
let strangerUrl: string;
/**
 * What the site has got since the test began, in order: the path, with `POST ` before it where a
 * form was sent, then the body if there is one, and at `/members` who signs in.
 */
let requests: string[] = [];
/** How long a page that works is busy. */
let isWorking: boolean;

/**
 * Each visible child of the body is placed by `top` and `left` and takes about 100 by 50 pixels,
 * so the tests can click by coordinates: `click(150, 225)` falls in the box at left 100 and top
 * 200, the button `report`. Whoever moves a control has to change the clicks on it, too.
 */
const BODY = `<body style="margin:0">
  <style>body > * { position: absolute; left: 0; width: 100px; height: 50px }</style>
  <a href="/next" style="top:0">next</a>
  <a href="/blank" target="_blank" style="top:50px">blank</a>
  <button style="top:100px" onclick="document.title = String(window.open('/opened'))">open</button>
  <input style="top:150px" onfocus="document.title = value || 'focused'" oninput="document.title = value">
  <input list="animals" style="top:100px;left:300px" oninput="document.title = value">
  <datalist id="animals"><option>Cat<option label="friend">Dog<option>Horse</datalist>
  <a href="mailto:ann@example.com" style="top:0;left:300px">mail</a>
  <a href="tel:123" style="top:50px;left:300px">call</a>
  <button style="top:0;left:200px" onclick="hang()">hang</button>
  <button style="top:50px;left:200px" onclick="fill()">fill</button>
  <button style="top:100px;left:200px" onclick="for (;;) alert('Again!')">pester</button>
  <button style="top:0;left:100px" onclick="document.title = prompt('Who are you?', 'Ann')">name</button>
  <button style="top:50px;left:100px" onclick="hold()">hold</button>
  <a href="/file" download style="top:100px;left:100px">save</a>
  <a href="/file" style="top:150px;left:100px">file</a>
  <button style="top:150px;left:200px" onclick="ask('/never')">wait</button>
  <button style="top:200px;left:200px" onclick="location = '/asks'">asks</button>
  <button style="top:200px;left:300px" onclick="window.close(); setTimeout(() => (document.title = 'open'), 300)">close</button>
  <button style="top:200px;left:100px" onclick="addressLater()">report</button>
  <input type="file" style="top:250px;left:300px" onchange="document.title = files[0].name">
 <form method="post" action="/order" style="top:200px"><button>order</button></form>
  <form method="post" action="/order" target="_blank" style="top:250px">
    <button>new</button><input type="hidden" name="action" value="pay &amp; go">
  </form>
  <form action="/order" target="named" style="top:250px;left:100px"><button onclick="openByName()">named</button></form>
  <iframe name="frame" hidden></iframe>
  <button style="top:150px;left:300px" onclick="document.forms[1].submit()">script</button>
  <button style="top:250px;left:200px" onclick="onbeforeunload = () => (document.title = 'asked'); work()">work</button>
  <script>
    function fill() {
      document.body.requestFullscreen();
      document.onfullscreenchange = () => (document.title = document.fullscreenElement ? 'full' : 'small');
    }
    function hold() {
      document.body.requestPointerLock();
      document.onpointerlockchange = () => (document.title = document.pointerLockElement ? 'held' : 'free');
    }
    function openByName() {
      window.open('', 'named');
      window.open('', 'frame').location = 'framed';
    }
    function addressLater() {
      const report = window.open('');
      report.document.write('One moment…');
      report.focus();
      setTimeout(() => report.closed || (report.location = 'report'), 500);
    }
    function ask(path) {
      const request = new XMLHttpRequest();
      request.open('GET', path, false);
      request.send();
      return request.responseText;
    }
    function work() {
      while (ask('/works') !== 'done');
    }
    function hang() {
      ask('/hangs');
      while (true);
    }
  </script>`;

/** The start of a page whose rest never comes. */
const ENDLESS = `<title>page /endless</title>${' '.repeat(2000)}`;

/** What the browser would ask the person about in a window of its own. */
const UNSEEN: Record<string, string> = {
  '/passkey': 'navigator.credentials.get({ publicKey: { challenge: new Uint8Array(16) } })',
  '/screen': 'navigator.mediaDevices.getDisplayMedia()',
  '/wallet': "navigator.credentials.get({ digital: { requests: [{ protocol: 'openid4vp', data: {} }] } })",
};

/** The browser mends what it lacks. */
const PDF = `%PDF-1.4
  1 0 obj <</Pages 2 0 R>> endobj
  2 0 obj <</Kids [3 0 R] /Count 1>> endobj
  3 0 obj <</Parent 2 0 R /MediaBox [0 0 400 300] /Contents 4 0 R
    /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> >> >> >> endobj
  4 0 obj <</Length 37>> stream
BT /F 60 Tf 20 200 Td (Hello) Tj ET
endstream endobj
  trailer <</Root 1 0 R>>`;

/** Changes its title 300 times. The last one is long. */
const RESTLESS = `<script>
  let count = 0;
  const change = () => {
    document.title = count++ < 300 ? count : 'x'.repeat(1e6);
    if (count <= 300) setTimeout(change);
  };
  change();
</script>`;

beforeAll(async () => {
  // Picks the answer by path. The special ones return early, and any other path gets `BODY` under
  // a title that names the path, so a test can make up an address such as `/typed` without a word
  // about it here.
  site = createServer((request, response) => {
    const { url = '', method, headers } = request;
    // The browser asks for this icon by itself. In the list it would upset the tests that compare
    // the whole of it.
    if (url !== '/favicon.ico') requests.push(method === 'POST' ? `POST ${url}` : url);
    // A body is an entry of its own behind the path. The form of `/order` without fields sends
    // none, so it leaves just `POST /order`.
    request.on('data', (sent: Buffer) => requests.push(String(sent)));
    // Neither answered nor closed: a page that loads this stays on its way, and a script that asks
    // for it synchronously stands still.
    if (url === '/never') return;
    if (url === '/broken') {
      // Promises 99 bytes and breaks the connection after 5, so the load fails when the answer has
      // already begun.
      response.writeHead(200, { 'content-type': 'text/plain', 'content-length': 99 });
      response.write('short', () => response.destroy());
      return;
    }
    if (url === '/endless') return void response.writeHead(200, { 'content-type': 'text/html' }).write(ENDLESS);
    // `isWorking` is read when the 20 ms are over, not when the request comes. A test that sets it
    // to false so ends the loop in `work()` with the next answer that goes out.
    if (url === '/works') return void setTimeout(() => response.end(isWorking ? 'go on' : 'done'), 20);
    response.setHeader('content-type', 'text/html');
    if (url === '/file') response.setHeader('content-disposition', 'attachment');
    if (url.startsWith('/members')) {
      const who = atob(headers.authorization?.replace('Basic ', '') ?? '');
      requests.push(who);
      // There is no return here. The page below follows a 401 as well, so a visit that is refused
      // still ends at the title that `isAt` waits for.
      if (!who.endsWith(':p@ss')) response.writeHead(401, { 'www-authenticate': 'Basic realm="members"' });
    }
    if (url === '/framed') {
      return void response.end(
        `<title>page /framed</title><iframe srcdoc="<a href='/file' download>file</a>"></iframe>`,
      );
    }
    if (url.startsWith('/hints')) {
      const hinted = `http://localhost:${url.split('?')[1]}`;
      return void response.end(
        `<link rel="preconnect" href="${hinted}"><script>
          location = '${hinted}';
          setTimeout(() => (document.title = 'hinted'), 300);
        </script>`,
      );
    }
    if (url === '/blob') {
      // The page gets `<\/script>` from this. Written plainly, the inner end tag would end the
      // outer script, while in a string of a script `\/` is just a slash.
      const made = `<script>location = '${origin}/from-blob'<\\/script>`;
      return void response.end(
        `<script>location = URL.createObjectURL(new Blob(["${made}"], { type: 'text/html' }))</script>`,
      );
    }
    if (url === '/hounded') {
      // The same server under another name, which the browser takes for another site. The frame is
      // then a foreign one to its page.
      const frame = `${origin.replace('localhost', '127.0.0.1')}/hounds`;
      return void response.end(`<iframe src="${frame}" onload="document.title = 'page /hounded'"></iframe>`);
    }
    if (url === '/hounds') {
      // The request stands where a loop has its first step, so it is sent once for each click that
      // is heard, before the messages without end begin.
      return void response.end(`<script>onclick = () => { for (fetch('/heard'); ; ) alert('Again!'); }</script>`);
    }
    if (url === '/tells') return void response.end(`<script>alert('Hello!'); document.title = 'told'</script>`);
    // The reload comes after the message is closed, and the new page tells the same again, so the
    // messages come from a new page each time.
    if (url === '/asks') return void response.end(`<script>alert('Again!'); location.reload()</script>`);
    // Who waits for the title waits until the page shows, too: a click before that is dropped by the browser.
    const name = `new PerformanceObserver(() => (document.title ||= 'page ${url}')).observe({ type: 'paint', buffered: true })`;
    const guard = url === '/guarded' ? `onbeforeunload = () => 'Really?'` : '';
    // A handler that answers false keeps the key for the page. So `KeyR` is used, other keys are
    // not, and with `F6` it depends on the answer to `confirm`: `Cancel` is false and keeps the
    // key.
    const keys =
      url === '/keys' ? `onkeydown = ({ code }) => (code === 'F6' ? confirm('Leave?') : code !== 'KeyR')` : '';
    const zoom = url === '/zoomed' ? `onresize = () => (document.title = 'zoomed ' + devicePixelRatio)` : '';
    const rests =
      url === '/rests' ? "document.onvisibilitychange = () => document.hidden && (document.title = 'rests')" : '';
    const grow = "document.body.style.height = '3000px', document.title = 'grown'";
    // Until 100 ms after the load the page is about as high as its view and cannot be scrolled by
    // 700. Then it grows to 3000.
    const long = url === '/long' ? `onload = () => setTimeout(() => (${grow}), 100)` : '';
    if (url === '/takes') {
      // Without `preventDefault` in `ondragover` the browser would not let anything be dropped
      // here. The same call in the other handler keeps it from doing something of its own with the
      // file.
      return void response.end(
        `<title>page /takes</title><script>
          ondragover = (event) => event.preventDefault();
          document.onpaste = document.ondrop = (event) => {
            event.preventDefault();
            const [file] = (event.clipboardData ?? event.dataTransfer).files;
            file.text().then((text) => (document.title = [event.type, file.name, text].join(' ')));
          };
        </script>`,
      );
    }
    if (url === '/editor') {
      const show = "document.title = document.images[0]?.src ?? 'empty'";
      return void response.end(`<title>page /editor</title><body contenteditable oninput="${show}">words`);
    }
    if (url === '/pdf') return void response.setHeader('content-type', 'application/pdf').end(PDF);
    if (url === '/forges') {
      // Asks the viewer in the page for its selected text every 100 ms until it replies, which
      // shows that it is ready. Then the page sends a reply of the same kind with words of its
      // own, and changes its title 300 ms later, when a copy would have had time to arrive.
      return void response.end(
        `<embed src="/pdf" type="application/pdf"><script>
          const viewer = document.querySelector('embed');
          const ask = setInterval(() => viewer.postMessage({ type: 'getSelectedText' }), 100);
          onmessage = ({ data }) => {
            if (data.type !== 'getSelectedTextReply') return;
            clearInterval(ask);
            viewer.postMessage({ type: 'getSelectedTextReply', selectedText: 'forged' });
            setTimeout(() => (document.title = 'forged'), 300);
          };
        </script>`,
      );
    }
    if (url === '/mouse') {
      return void response.end(
        "<script>document.title = matchMedia('(hover: hover) and (pointer: fine)').matches</script>",
      );
    }
    if (url === '/sign-in') {
      const asks = "['PublicKeyCredential', 'IdentityCredential'].some((name) => name in window)";
      return void response.end(`<script>document.title = ${asks} ? 'waits' : 'wants a password'</script>`);
    }
    if (url === '/search') {
      // Enter in the only field of a form sends it, and `autofocus` puts the keyboard there
      // without a click.
      return void response.end(
        '<title>page /search</title><form action="http://localhost:9/"><input autofocus></form>',
      );
    }
    if (url.startsWith('/waits')) {
      // Synchronous, so the script stands still for the 20 ms that the server takes. The page
      // repeats this for half a second, after it has already begun to leave for the port behind
      // the question mark.
      const wait = `const request = new XMLHttpRequest(); request.open('GET', '/works', false); request.send()`;
      return void response.end(
        `<script>
          location = 'http://localhost:${url.split('?')[1]}';
          setTimeout(() => { const end = Date.now() + 500; while (Date.now() < end) { ${wait} } });
        </script>`,
      );
    }
    if (url.startsWith('/goes-back')) {
      // Goes back 300 ms after the load and from then on asks for a script of the site named
      // behind the question mark, 20 times with 50 ms between a failure and the next try. The
      // title `asked` comes after the last failure, so the requests fall in the time when the
      // earlier page is on its way.
      return void response.end(
        `<script>
          let count = 0;
          const ask = () => {
            const script = document.createElement('script');
            script.src = '${url.split('?')[1]}own.js';
            script.onerror = () => (++count < 20 ? setTimeout(ask, 50) : (document.title = 'asked'));
            document.head.append(script);
          };
          onload = () => setTimeout(() => { history.back(); ask(); }, 300);
        </script>`,
      );
    }
    if (url === '/restless') return void response.end(RESTLESS);
    if (url === '/password') {
      const copy = "navigator.clipboard.writeText('new').catch(() => (document.title = 'refused'))";
      return void response.end(
        `<title>page /password</title><body style="margin:0"><input type="password" onclick="${copy}">`,
      );
    }
    if (url === '/listens') {
      // The first click outside the field tries to copy with nothing selected and exchanges the
      // handler; those after it write `words`. `stopPropagation` keeps clicks in the field from
      // counting among them. A paste that the page hears shows as `heard` in the title.
      return void response.end(
        `<title>page /listens</title><body style="margin:0">
        <input type="password" onfocus="document.title = 'focused'" onclick="event.stopPropagation()" oninput="document.title = value"><script>
          addEventListener('paste', ({ clipboardData }) => (document.title = 'heard ' + clipboardData.getData('text/plain')));
          document.body.onclick = () => {
            document.execCommand('copy');
            document.body.onclick = () => navigator.clipboard.writeText('words');
          };
        </script>`,
      );
    }
    if (url === '/copies') {
      // The first click copies words and puts another handler in its own place, so the second one
      // copies the picture. The picture is made beforehand, and nothing but the copy itself is
      // left for the click.
      return void response.end(
        `<title>page /copies</title><canvas id="drawing" hidden></canvas><script>
          const drawn = new Promise((resolve) => drawing.toBlob(resolve));
          const copy = () => {
            onclick = () => navigator.clipboard.write([new ClipboardItem({ 'image/png': drawn })]);
            navigator.permissions.query({ name: 'clipboard-write' })
              .then(({ state }) => state === 'denied' || navigator.clipboard.writeText('words'));
          };
          onclick = copy;
        </script>`,
      );
    }
    // Made anew for each request, as `strangerUrl` gets its value only after this handler is set.
    // With `localhost` in place of the name, the icon comes from another port of the same host.
    const closed: Record<string, string> = {
      '/closed-icon': '<link rel="icon" href="/members/favicon.png">',
      '/foreign-icon': `<link rel="icon" href="${strangerUrl.replace('site.example', 'localhost')}logo.png">`,
      '/closed-call': `<script>fetch('/members/call')</script>`,
    };
    // With `once` a page asks at its first click, and the later ones of the test reach only what
    // they point at.
    const asks = UNSEEN[url] ? `addEventListener('click', () => ${UNSEEN[url]}, { once: true })` : '';
    response.end(`${closed[url] ?? ''}<script>${asks};${name};${guard}${keys}${zoom}${rests}${long}</script>${BODY}`);
  });
  // Port 0 lets the system choose a free one, which can be read only when the server listens.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  origin = `http://localhost:${(site.address() as AddressInfo).port}`;
  stranger = createServer(({ url }, response) => {
    if (url === '/logo.png') return void response.writeHead(401, { 'www-authenticate': 'Basic realm="logos"' }).end();
    response.setHeader('content-type', 'text/html');
    // Tries both ways to reach the first site and adds a word to the title for each outcome. In
    // the mode `no-cors` the fetch does not fail merely because the answer lacks a header that
    // allows it.
    response.end(
      `<script>
        const tried = (way) => () => (document.title += ' ' + way);
        fetch('${origin}/fetched', { mode: 'no-cors' }).then(tried('got'), tried('no-fetch'));
        const socket = new WebSocket('${origin.replace('http', 'ws')}/socket');
        socket.onopen = tried('open');
        socket.onerror = tried('no-socket');
      </script>`,
    );
  });
  await new Promise<void>((resolve) => stranger.listen(0, '127.0.0.1', resolve));
  const { port } = stranger.address() as AddressInfo;
  strangerUrl = `http://site.example:${port}/`;
  // The first flag leads `site.example` to this machine, and the second one makes the browser
  // count that port as a public address. Without it the stranger would be local itself, and the
  // test of what the internet reaches would prove nothing.
  program = await startTestShell(
    { 'app.localhost': '<p>window' },
    {
      guestFlags: [
        '--host-resolver-rules=MAP site.example 127.0.0.1',
        `--ip-address-space-overrides=127.0.0.1:${port}=public`,
      ],
    },
  );
  // The parentheses make this an assignment to the outer `page`; a brace at the start would open a
  // block.
  ({ page } = await program.openWindow('guests'));
});
afterAll(async () => {
  await program.close();
  site.close();
  stranger.close();
});
beforeEach(() => {
  // The handler of the site reads the variable with each request, so a new array is enough. A list
  // that a test holds on to stays as it was.
  requests = [];
  isWorking = true;
});

/**
 * Lives in the window, so it can be used only inside functions that are given to `evaluate`. Each
 * `openView` there puts a new one in its place, with an empty list of messages.
 */
declare const guestView: { messages: GuestMessage[]; tell(message: ViewMessage): void };

/**
 * A second view with the same purpose gets the guest of the first. Counting gives each opening
 * that names none a guest of its own.
 */
let lastPurpose = 0;

/** Opens a guest as its view does. */
async function openView(
  address: string,
  { scrolled, purpose }: Partial<GuestOpening> = {},
  where = page,
): Promise<Guest> {
  const opening: GuestOpening = { url: address, pixelRatio: 1, scrolled, purpose: purpose ?? `test ${++lastPurpose}` };
  // This function runs in the window and can use nothing of this file but types, which is why the
  // opening is passed to it. It settles with the number of the guest once the shell says `ready`.
  const id = await where.evaluate((opened) => {
    const { port1, port2 } = new MessageChannel();
    const messages: GuestMessage[] = [];
    const tell = (message: ViewMessage) => port1.postMessage(message);
    Object.assign(globalThis, { guestView: { messages, tell } });
    desktopShell?.openPort('shell:guest', opened, port2);
    // The boxes of `BODY` reach to 400 across and to 300 down, so at this size none has to be
    // scrolled to. The port keeps both messages until somebody listens at its other end.
    tell({ kind: 'size', width: 400, height: 300, pixelRatio: 1 });
    tell({ kind: 'shown', isShown: true });
    return new Promise<number>((resolve) => {
      port1.onmessage = ({ data }: MessageEvent<GuestMessage>) => {
        messages.push(data);
        if (data.kind === 'ready') resolve(data.id);
        // Plays a view that draws at once, by answering every picture with its number.
        if (data.kind === 'picture') tell({ kind: 'drawn', number: data.number });
      };
    });
  }, opening);
  // The shell has just named this number as ready, so the guest is there.
  const guest = program.shell.guests.find(id) as Guest;
  // Else all later tests share the machine with it.
  onTestFinished(() => guest.close());
  return guest;
}

/** Opens a guest, and waits until its page is there. */
async function openGuest(path: string, from = origin): Promise<Guest> {
  const guest = await openView(from + path);
  // Fits only pages that call themselves `page` and their path. Those with another title, as
  // `/tells` or `/pdf`, are opened with `openView`, and the test waits for what they do.
  await vi.waitFor(() => expect(guest.state).toMatchObject({ title: `page ${path}`, isLoading: false }));
  return guest;
}

const tell = (message: ViewMessage) => page.evaluate((sent) => guestView.tell(sent), message);

/**
 * Counts from the latest `openView` on, since that begins a new list.
 */
const countPictures = () => page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'picture').length);

/**
 * Settles when the press and the release are sent, not when the page has heard them, so a test has
 * to wait for the effect. Some click again and again inside `waitFor`, where the page may not be
 * ready yet.
 */
async function click(x: number, y: number, how: Partial<MouseMessage> = {}) {
  const view = { left: 0, top: 0, pixelRatio: 1 };
  const place = { kind: 'mouse', x, y, button: 'left', clickCount: 1, modifiers: 0, view, ...how } as const;
  for (const [type, buttons] of [['mousePressed', 1] as const, ['mouseReleased', 0] as const]) {
    // The type and the held buttons come last, so `how` can change all but these two.
    await tell({ ...place, type, buttons } satisfies MouseMessage);
  }
}

const wheel = (deltaY: number): MouseMessage => ({
  kind: 'mouse',
  type: 'mouseWheel',
  x: 50,
  y: 50,
  button: 'none',
  buttons: 0,
  clickCount: 0,
  modifiers: 0,
  deltaX: 0,
  deltaY,
  view: { left: 0, top: 0, pixelRatio: 1 },
});

/**
 * Says nothing of the end of the load, which a page such as `/endless` does not reach.
 */
const isAt = (guest: Guest, path: string) =>
  vi.waitFor(() => expect(guest.state).toMatchObject({ url: origin + path, title: `page ${path}` }));

test('a guest follows links, goes back and forward, and begins where it was opened', async () => {
  const guest = await openGuest('/');
  // The browser's history begins with an empty page. `GuestStatus` has it forgotten or leaves it
  // out, and learns of the history only by asking, hence the wait.
  await vi.waitFor(() => expect(guest.state.canGoBack).toBe(false));
  await click(50, 25);
  await isAt(guest, '/next');
  await vi.waitFor(() => expect(guest.state).toMatchObject({ canGoBack: true, canGoForward: false }));
  guest.goBack();
  await isAt(guest, '/');
  await vi.waitFor(() => expect(guest.state).toMatchObject({ canGoBack: false, canGoForward: true }));
});

// The second value is the height of the click at x 50: 75 is in the link with `_blank`, which
// reaches from 50 to 100, 125 in the button that calls `window.open`, and 25 in the plain link.
// For that one it is the button or the key that asks for a new window.
test.each([
  ['a link', 75, {}, '/blank'],
  ['a script', 125, {}, '/opened'],
  ['the middle button', 25, { button: 'middle' }, '/next'],
  ['Ctrl', 25, { modifiers: 2 }, '/next'],
  ['Shift', 25, { modifiers: 8 }, '/next'],
] as const)(
  'a page that %s wants to open elsewhere is the guest itself, and is requested once',
  async (_who, y, how, path) => {
    const guest = await openGuest('/');
    await click(50, y, how);
    await isAt(guest, path);
    // If a new window loaded the address before the guest took it over, the site would be asked
    // twice.
    expect(requests.filter((url) => url === path)).toHaveLength(1);
    // A window that stays open somewhere would hide the guest, and go on after it.
    const before = await countPictures();
    guest.load(`${origin}/later`);
    await isAt(guest, '/later');
    await vi.waitFor(async () => expect(await countPictures()).toBeGreaterThan(before));
  },
);

test('a page that gives its new window an address only later gets there', async () => {
  const guest = await openGuest('/');
  // The button opens a window without an address, writes in it, and gives it one after 500 ms, but
  // only if it does not count as closed by then.
  await click(150, 225);
  await isAt(guest, '/report');
});

test('a form that is sent to a window of its page gets there, and a frame that a page names remains one', async () => {
  const guest = await openGuest('/');
  await click(110, 260);
  // The form has no fields and is sent by GET, hence the bare question mark. The same click sends
  // the hidden frame to `/framed`; if that were taken for a window, the guest would end up there.
  await isAt(guest, '/order?');
});

test('what a page copies for the person gets to their clipboard, words as well as a picture', async () => {
  await openGuest('/copies');
  // In the order in which `/copies` exchanges its handlers. A picture reaches the view as HTML,
  // with its bytes in the address of an `img`.
  for (const content of [{ text: 'words' }, { html: expect.stringMatching(/<img src="data:image/) }]) {
    await click(50, 25);
    const latest = () =>
      page.evaluate(() => guestView.messages.flatMap((told) => (told.kind === 'copied' ? told.content : [])).at(-1));
    await vi.waitFor(async () => expect(await latest()).toMatchObject(content));
  }
});

test('a page that can copy nothing, as from a field for a password, hears so and can try another way', async () => {
  const guest = await openGuest('/password');
  await click(20, 10);
  await vi.waitFor(() => expect(guest.state.title).toBe('refused'));
});

test('a page that copies nothing hears nothing of what was pasted elsewhere, nor does a field for a password show it', async () => {
  const paste = (text: string) => tell({ kind: 'paste', content: { text, html: '' }, files: [] });
  const guest = await openGuest('/');
  await click(50, 175);
  // Leaves something pasted behind before the guest goes to `/listens`, which must hear nothing of
  // it.
  await paste('tea');
  await vi.waitFor(() => expect(guest.state.title).toBe('tea'));
  guest.load(`${origin}/listens`);
  await isAt(guest, '/listens');
  const copied = () => page.evaluate(() => guestView.messages.find(({ kind }) => kind === 'copied'));
  await vi.waitFor(async () => {
    // One round is not enough: the first click writes nothing and only exchanges the handler of
    // the page. The words come with the second.
    await click(300, 200);
    expect(await copied()).toEqual({ kind: 'copied', content: { text: 'words', html: '' } });
  });
  // Any paste in the page would have made the title begin with `heard`.
  expect(guest.state.title).toBe('page /listens');
  await click(20, 10);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  await paste('secret');
  await vi.waitFor(() => expect(guest.state.title).toBe('secret'));
});

test.each([
  ['a text', { kind: 'paste', content: { text: 'tea', html: '' }, files: [] }],
  ['what is selected elsewhere', { kind: 'selection', text: 'tea' }],
] satisfies [string, ViewMessage][])(
  'what is typed right after %s is pasted stands behind it',
  async (_what, paste) => {
    const guest = await openGuest('/');
    await click(50, 175);
    await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
    // Both go out in one step, so the text follows before the paste can have ended. If it got
    // ahead, the field would not read `tea time`.
    await page.evaluate((pasted) => {
      guestView.tell(pasted);
      guestView.tell({ kind: 'text', text: ' time' });
    }, paste);
    await vi.waitFor(() => expect(guest.state.title).toBe('tea time'));
  },
);

test('whoever pastes again and again in a page that stands still can copy in another one', async () => {
  await openGuest('/');
  // Presses `hang`, whose script ends in a loop without end. The page can answer none of the
  // pastes that follow.
  await click(250, 25);
  await page.evaluate(() => {
    for (let times = 0; times < 20; times += 1) {
      guestView.tell({ kind: 'paste', content: { text: 'tea', html: '' }, files: [] });
    }
  });
  await openGuest('/listens');
  const countCopies = () => page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'copied').length);
  // The first click exchanges the handler of the page, the second writes the words, so one copy is
  // expected from the two.
  await click(300, 200);
  await click(300, 200);
  // This copy waits until the page has had its time for the first paste, the next one for no other.
  await vi.waitFor(async () => expect(await countCopies()).toBe(1));
  await vi.waitFor(async () => {
    await click(300, 200);
    expect(await countCopies()).toBeGreaterThan(1);
  });
});

test('an address that other programs open starts none of them, and the page goes on', async () => {
  const [programs, log] = [join(program.dataFolder, 'guests/programs'), join(program.dataFolder, 'log')];
  // Replaces every program in the folder by one that notes its own name and says yes. Whichever is
  // started shows in the log, and nothing is opened.
  for (const name of readdirSync(programs)) {
    writeFileSync(join(programs, name), `#!/bin/sh\necho ${name} >> ${log}\necho yes\n`);
  }
  const guest = await openGuest('/programs');
  // Throws as long as no program has run and there is no log, which `waitFor` takes for not yet.
  const asked = () => readFileSync(log, 'utf8').trim().split('\n');
  for (const [y, count] of [[25, 1] as const, [75, 3] as const]) {
    await click(350, y);
    await vi.waitFor(() => expect(asked().length).toBeGreaterThanOrEqual(count));
  }
  // The field takes the click, so the page is still there after both addresses and not blocked by
  // them.
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  // The set takes repeated calls together. A program that was started to open an address would
  // stand here beside this one.
  expect([...new Set(asked())]).toEqual(['xdg-settings']);
});

test('the developer tools open beside a page, and it goes on', async () => {
  const guest = await openGuest('/inspected');
  guest.openDeveloperTools();
  // `GuestTools` opens them in the browser of the windows, so they are found among the pages of
  // the same context as the window.
  const findTools = () =>
    page
      .context()
      .pages()
      .find((shown) => shown.url().startsWith('devtools:'));
  await vi.waitFor(async () => expect(await findTools()?.title()).toBe('DevTools'));
  await click(50, 25);
  await isAt(guest, '/next');
});

test('a click hits what it points at on a page that is zoomed, and what is typed arrives there', async () => {
  // All pages of a host are zoomed alike, and the other tests click there.
  const guest = await openGuest('/zoomed', origin.replace('localhost', 'zoomed.localhost'));
  // The second step begins where the first one ends, however soon it comes.
  guest.changeZoom((factor) => factor + 0.25);
  // The function gets the factor of the step before, so the two lead from 1 by 1.25 to 1.5. Had
  // both begun at 1, it would end at 1.25.
  guest.changeZoom((factor) => factor + 0.25);
  await vi.waitFor(() => expect(guest.state.zoomFactor).toBe(1.5));
  // The page itself is zoomed a moment later. Until then something else stands where the field will be.
  await vi.waitFor(() => expect(guest.state.title).toBe('zoomed 1.5'));
  await vi.waitFor(async () => {
    // The middle of the field is at 175 in the page and so at 262.5 in the view. Across, 50 stays
    // within the field, which now reaches to 150.
    await click(50, 1.5 * 175);
    expect(guest.state.title).toBe('focused');
  });
  // The accent waits in the field as a composition until the letter replaces it. If it stayed, the
  // title would have both.
  await tell({ kind: 'composition', text: '´', start: 1, end: 1 });
  await tell({ kind: 'text', text: 'é' });
  await vi.waitFor(() => expect(guest.state.title).toBe('é'));
});

test('a page goes on under another address with what was written in it, and one that is not there is loaded', async () => {
  const guest = await openGuest('/');
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  await tell({ kind: 'text', text: 'words' });
  await vi.waitFor(() => expect(guest.state.title).toBe('words'));
  guest.rename(`${origin}/renamed`);
  await vi.waitFor(() => expect(guest.state).toMatchObject({ url: `${origin}/renamed`, title: 'words' }));
  // The site has not heard of the new address, so the page was renamed and not loaded.
  expect(requests).not.toContain('/renamed');
  guest.load('http://localhost:9/');
  await vi.waitFor(() => expect(guest.state).toMatchObject({ isLoading: false, failure: expect.anything() }));
  // A page that failed has nothing that could go on under another address, so here `rename` has to
  // load it. The title comes from the server and proves the request.
  guest.rename(`${origin}/there`);
  await vi.waitFor(() => expect(guest.state).toMatchObject({ title: 'page /there', failure: undefined }));
});

test('a page is zoomed with its window, takes the whole of its place, and clicks hit what they point at', async () => {
  const guest = await openGuest('/zoomed');
  // The size counts in pixels of the screen. The picture is 800 by 600, while the page has about
  // 533 by 400 of its own, and a place in it is found at 1.5 times its coordinates.
  await tell({ kind: 'size', width: 800, height: 600, pixelRatio: 1.5 });
  await vi.waitFor(() => expect(guest.state.title).toBe('zoomed 1.5'));
  const size = () =>
    page.evaluate(async () => {
      // Decodes the latest picture to learn its real size. Before the first one has come this
      // throws, and `waitFor` tries again.
      const latest = guestView.messages.findLast((message) => message.kind === 'picture');
      const { width, height } = await createImageBitmap(new Blob([latest!.bytes]));
      return { width, height };
    });
  await vi.waitFor(async () => expect(await size()).toEqual({ width: 800, height: 600 }));
  await click(1.5 * 50, 1.5 * 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
});

test('a page that comes to another view is where it was, also when it grows to that length only by and by', async () => {
  const first = await openView(`${origin}/long`);
  await vi.waitFor(() => expect(first.state).toMatchObject({ title: 'grown', isLoading: false }));
  await tell(wheel(700));
  const position = () => page.evaluate(() => guestView.messages.findLast((message) => message.kind === 'scrolled'));
  await vi.waitFor(async () => expect(await position()).toMatchObject({ position: { top: 700 } }));
  // With another purpose this is a second guest, which loads the page anew. At first the page is
  // too short for 700, so the position has to wait until it has grown.
  const second = await openView(first.state.url, { scrolled: { left: 0, top: 700 } });
  await vi.waitFor(() => expect(second.state.title).toBe('grown'));
  // `position` reads the `guestView` of the moment, which by now is that of the second view.
  await vi.waitFor(async () => expect(await position()).toMatchObject({ position: { top: 700 } }));
});

test('a page that nobody sees rests, and hears what is typed as soon as it is shown again', async () => {
  const guest = await openGuest('/rests');
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  await tell({ kind: 'shown', isShown: false });
  await vi.waitFor(() => expect(guest.state.title).toBe('rests'));
  // Both in one step: the text comes while the page is only just being woken, and must not get
  // lost on the way.
  await page.evaluate(() => {
    guestView.tell({ kind: 'shown', isShown: true });
    guestView.tell({ kind: 'text', text: 'tea' });
  });
  await vi.waitFor(() => expect(guest.state.title).toBe('tea'));
});

test('a page in fullscreen view stays in it when it comes to another place', async () => {
  const guest = await openGuest('/');
  await click(250, 75);
  await vi.waitFor(() => expect(guest.state.title).toBe('full'));
  await page.evaluate(() => {
    guestView.tell({ kind: 'shown', isShown: false });
    guestView.tell({ kind: 'shown', isShown: true });
  });
  // Nothing is expected to happen, so there is nothing to wait for but time. A page that had left
  // the fullscreen view would have changed its title to `small`.
  await delay(2000);
  expect(guest.state.title).toBe('full');
});

test('a page that comes to another window goes on there, with its history and what was typed, also when the first one has closed', async () => {
  const first = await program.openWindow('moving');
  const opened = await openView(`${origin}/`, { purpose: 'moves' }, first.page);
  await isAt(opened, '/');
  opened.load(`${origin}/next`);
  await isAt(opened, '/next');
  const type = (text: string) => page.evaluate((sent) => guestView.tell({ kind: 'text', text: sent }), text);

  const second = await openView(`${origin}/next`, { purpose: 'moves' });
  // The same purpose leads to the same guest, under its old number, so its page was not loaded
  // anew.
  expect(program.shell.guests.find(opened.id)).toBe(second);
  await click(50, 175);
  await vi.waitFor(() => expect(second.state.title).toBe('focused'));
  await type('tea');
  await vi.waitFor(() => expect(second.state.title).toBe('tea'));
  await vi.waitFor(async () => expect(await countPictures()).toBeGreaterThan(0));
  // The last word to the view that was left. The first window has a `guestView` of its own, which
  // is why it is asked there.
  expect(await first.page.evaluate(() => guestView.messages.at(-1))).toEqual({ kind: 'moved' });

  const back = await openView(`${origin}/next`, { purpose: 'moves' }, first.page);
  // `type` speaks to the other window and cannot be used here. The letter comes without a click
  // before it, so the field must have kept the keyboard as well as its text: `tea` becomes `teas`.
  await first.page.evaluate(() => guestView.tell({ kind: 'text', text: 's' }));
  await vi.waitFor(() => expect(back.state.title).toBe('teas'));
  // The view goes with its window. `GuestView` then keeps the page for some seconds, and longer if
  // there may be words in it, so the next view still finds it.
  await first.page.close();
  const third = await openView(`${origin}/next`, { purpose: 'moves' });
  // The way back leads to `/`, from where the guest came in the first window, so the history has
  // moved along, too.
  await vi.waitFor(() => expect(third.state).toMatchObject({ title: 'teas', canGoBack: true }));
  await tell({ kind: 'end' });
  await vi.waitFor(() => expect(program.shell.guests.find(third.id)).toBeUndefined());
});

test('a view knows of words in its page, also of those behind a link, until a form has been answered', async () => {
  const knows = (loss: Loss) =>
    vi.waitFor(async () => {
      // The last message counts, as the view is told anew whenever it changes. With no message
      // yet, `at` gives undefined, and the wait goes on.
      const told = await page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'loss'));
      expect(told.at(-1)).toEqual({ kind: 'loss', loss });
    });
  const key = { kind: 'key', code: '', keyCode: 0, location: 0, isRepeat: false, modifiers: 0 } as const;
  const press = async (name: string, text = name) => {
    for (const type of ['keyDown', 'keyUp'] as const) await tell({ ...key, type, key: name, text });
  };
  const guest = await openView(`${origin}/`, { purpose: 'written in' });
  await isAt(guest, '/');
  // Somebody reads on.
  await press(' ');
  await knows(1);
  await click(50, 175);
  await press('t');
  // A letter in a field raises it from 1 to 2. It stays there behind the link and in another view,
  // for the words are still in the page before.
  await knows(2);
  await click(50, 25);
  await isAt(guest, '/next');
  await openView(`${origin}/next`, { purpose: 'written in' });
  await knows(2);
  guest.load(`${origin}/search`);
  await vi.waitFor(() => expect(guest.state.title).toBe('page /search'));
  // The field already has the keyboard, and Enter sends its form to port 9, where the tests count
  // on nobody answering. A form that did not arrive leaves the words unsaved, so the loss stays at
  // 2.
  await press('Enter', '\r');
  await vi.waitFor(() => expect(guest.state.failure).toBeDefined());
  await knows(2);
  guest.load(`${origin}/`);
  await isAt(guest, '/');
  // This form does get its answer, and with that the loss falls back to 1.
  await click(15, 210);
  await isAt(guest, '/order');
  await knows(1);
});

test('a page that waits for its site comes to another window without a second request, and closes without a question', async () => {
  const first = await openView(`${origin}/never`, { purpose: 'waits' });
  await vi.waitFor(() => expect(requests).toEqual(['/never']));
  const second = await openView(`${origin}/never`, { purpose: 'waits' });
  expect(second === first).toBe(true);
  // No page has come yet, so there is nothing that could be lost and nothing to ask about.
  expect(await second.mayClose()).toBe(true);
  await second.close();
});

test('a page that closes itself stays, and can be left', async () => {
  const guest = await openGuest('/');
  await click(350, 225);
  // Set 300 ms after `window.close()`, so the title shows that the scripts of the page still run.
  await vi.waitFor(() => expect(guest.state.title).toBe('open'));
  guest.load(`${origin}/next`);
  await isAt(guest, '/next');
});

test('a file that is chosen for one page does not go to the next, whose field has the same number', async () => {
  const choices: ((files: string[]) => void)[] = [];
  const open = vi.spyOn(program.shell.dialogs, 'open');
  onTestFinished(() => open.mockRestore());
  // Holds back the answer of each dialog, so that the test can give it when the page that asked
  // has already gone.
  open.mockImplementation(() => new Promise((choose) => choices.push(choose)));
  const guest = await openGuest('/');
  // Each site has a process of its own, which counts from one.
  for (const site of ['one', 'other']) {
    guest.load(`${origin.replace('localhost', `${site}.localhost`)}/${site}`);
    await vi.waitFor(() => expect(guest.state.title).toBe(`page /${site}`));
    await click(320, 275);
    await vi.waitFor(() => expect(choices).toHaveLength(site === 'one' ? 1 : 2));
  }
  const titles = new Set([guest.state.title]);
  guest.on('changed', ({ title }) => titles.add(title));
  // Answers in the order of the questions: `0.txt` for the page that was left, `1.txt` for the one
  // that shows. If the first choice went to the wrong field, `0.txt` would be among the titles.
  for (const [index, choose] of choices.entries()) {
    const path = join(program.dataFolder, `${index}.txt`);
    writeFileSync(path, '');
    choose([path]);
  }
  await vi.waitFor(() => expect([...titles]).toEqual(['page /other', '1.txt']));
});

test('a page gets the files that are pasted in it or dropped on it, and dropped words stand where they fall', async () => {
  const place = { kind: 'drop', x: 50, y: 175, modifiers: 0 } as const;
  const guest = await openGuest('/takes');
  const paste = () =>
    page.evaluate(() => {
      const file = { name: 'a.txt', type: 'text/plain', bytes: new TextEncoder().encode('tea') };
      // Carries a file and its path as text, so the page decides: `/takes` reads the file, and a
      // plain field gets the path.
      guestView.tell({ kind: 'paste', content: { text: '/a.txt', html: '' }, files: [file] });
    });
  await paste();
  await vi.waitFor(() => expect(guest.state.title).toBe('paste a.txt tea'));
  const path = join(program.dataFolder, 'b.txt');
  writeFileSync(path, 'milk');
  // A dropped file is named by its path, whereas a pasted one comes with its bytes.
  await tell({ ...place, content: { text: '', html: '' }, files: [path] });
  await vi.waitFor(() => expect(guest.state.title).toBe('drop b.txt milk'));
  guest.load(`${origin}/`);
  await isAt(guest, '/');
  await tell({ ...place, content: { text: 'sugar', html: '' }, files: [] });
  await vi.waitFor(() => expect(guest.state.title).toBe('sugar'));
  // A field for text takes the path of a file.
  await click(50, 175);
  await paste();
  // The field still holds `sugar`, so the path is only a part of what the title shows.
  await vi.waitFor(() => expect(guest.state.title).toContain('/a.txt'));
});

test('a picture that is pasted in an editor stands there, also where the page does nothing for it', async () => {
  const guest = await openGuest('/editor');
  await vi.waitFor(async () => {
    await click(20, 15);
    await page.evaluate(() => {
      const file = { name: 'a.png', type: 'image/png', bytes: new TextEncoder().encode('tea') };
      guestView.tell({ kind: 'paste', content: { text: '', html: '' }, files: [file] });
    });
    // `dGVh` is `tea` in Base64. The title tells of the first picture alone, so a round that
    // pastes another one changes nothing.
    expect(guest.state.title).toBe('data:image/png;base64,dGVh');
  });
});

test('the middle button pastes what the window says is selected, and not what was selected in a page', async () => {
  const guest = await openGuest('/');
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  await tell({ kind: 'selection', text: 'tea' });
  await vi.waitFor(() => expect(guest.state.title).toBe('tea'));
  await click(5, 175);
  // The second click at the same place makes it a double click, which selects the word.
  await click(5, 175, { clickCount: 2 });
  await vi.waitFor(async () => {
    const told = await page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'selected'));
    expect(told).toEqual([{ kind: 'selected', text: 'tea' }]);
  });
  await click(90, 175);
  // By itself this must paste nothing, though `tea` was selected in the page a moment ago. The
  // text comes with the next message, as the window has it. Else the field would hold `tea` twice.
  await click(90, 175, { button: 'middle' });
  await tell({ kind: 'selection', text: ' time' });
  await vi.waitFor(() => expect(guest.state.title).toBe('tea time'));
});

test('who refuses a file of a frame and clicks on it again at once is asked again', async () => {
  // Undefined is what the dialog gives when the person cancels it.
  const save = vi.spyOn(program.shell.dialogs, 'save').mockResolvedValue(undefined);
  onTestFinished(() => save.mockRestore());
  await openGuest('/framed');
  await vi.waitFor(async () => {
    await click(20, 20);
    // More than one call means that a click after the first refusal has opened the dialog again.
    expect(save.mock.calls.length).toBeGreaterThan(1);
  });
});

test('the menu of a page opens at the mouse, also where the window was zoomed since', async () => {
  const guest = await openGuest('/');
  const opened = new Promise((resolve) => guest.on('context-menu', resolve));
  await click(50, 24, { button: 'right', view: { left: 10, top: 20, pixelRatio: 2 } });
  // The place in the view is divided by its pixel ratio and added to its corner: 10 + 50 / 2 is
  // 35, and 20 + 24 / 2 is 32.
  expect(await opened).toMatchObject({ x: 35, y: 32 });
});

test('a page that would ask before somebody leaves it asks before it is closed', async () => {
  const guest = await openGuest('/guarded');
  // Nobody has done anything there, also not by looking for the icon.
  await guest.loadIcon(1000);
  expect(await guest.mayClose()).toBe(true);
  expect(await program.shell.guests.countUnsaved()).toBe(0);
  // Browsers let a page ask before it is left only after the person has done something in it. From
  // this click on the guard counts.
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  await tell({ kind: 'shown', isShown: false });
  expect(await program.shell.guests.countUnsaved()).toBe(1);
  await tell({ kind: 'shown', isShown: true });
  // A file that it offers leads nowhere else.
  const save = vi.spyOn(program.shell.dialogs, 'save').mockResolvedValue(undefined);
  onTestFinished(() => save.mockRestore());
  await click(150, 125);
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // Not awaited yet: it settles only when the question is answered, which the test does next.
  const mayClose = guest.mayClose();
  await page.getByRole('alertdialog').waitFor();
  await page.keyboard.press('Escape');
  expect(await mayClose).toBe(false);
  // Nor does one that would have been another page, and that the person has left this one for.
  const question = page.getByRole('alertdialog', { name: 'Leave this page?' });
  // This link has no `download`, so the browser sets out for another page and the guard asks. Only
  // the answer of the site makes it a file, and the page stays.
  await click(150, 175);
  await question.getByRole('button', { name: 'Leave' }).click();
  await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(2));
  // Nor one that only another program could open. What is clicked before the page has given that up is lost.
  const loads: boolean[] = [];
  guest.on('changed', ({ isLoading }) => loads.push(isLoading));
  await click(350, 25);
  await question.getByRole('button', { name: 'Leave' }).click();
  await vi.waitFor(() => expect(loads.slice(-2)).toEqual([true, false]));
  // The guard still asks, so the page was not taken for one that has been left, though the person
  // has twice said `Leave`.
  await click(50, 25);
  await question.getByRole('button', { name: 'Stay' }).click();
});

test.each(['/closed-icon', '/foreign-icon', '/closed-call'])(
  '%s wants a sign-in, and the page takes clicks all the same',
  async (path) => {
    const guest = await openGuest(path);
    // The icon lies behind a sign-in, so there is none to be had. No question about it may stay
    // open, or the click after it would not arrive.
    expect(await guest.loadIcon(1000)).toBeUndefined();
    await click(50, 25);
    await isAt(guest, '/next');
  },
);

test.each(Object.keys(UNSEEN))(
  '%s asks the person for something, unseen, and the page takes clicks all the same',
  async (path) => {
    const guest = await openGuest(path);
    await click(150, 225);
    // The question would be there by then.
    await delay(1000);
    await click(50, 25);
    await isAt(guest, '/next');
  },
);

test('what is selected in a PDF file can be copied', async () => {
  await openView(`${origin}/pdf`);
  const press = (letter: 'a' | 'c') => {
    const code = `Key${letter.toUpperCase()}`;
    const key = {
      key: letter,
      code,
      keyCode: code.charCodeAt(3),
      location: 0,
      isRepeat: false,
      modifiers: 2,
      text: '',
    };
    return tell({ kind: 'key', type: 'keyDown', ...key });
  };
  // The viewer needs a while until it hears keys, so the click, Ctrl+A and Ctrl+C are repeated
  // until the text is there.
  await vi.waitFor(async () => {
    await click(200, 200);
    await press('a');
    await press('c');
    const copied = await page.evaluate(() => guestView.messages.findLast(({ kind }) => kind === 'copied'));
    expect(copied).toMatchObject({ content: { text: 'Hello', html: '' } });
  });
});

test('a page with a PDF file in it cannot copy in the name of its viewer', async () => {
  const guest = await openView(`${origin}/forges`);
  await vi.waitFor(() => expect(guest.state.title).toBe('forged'));
  // Not one copy may have arrived, neither the words that the page made up nor the answer of the
  // viewer to the page's own question.
  expect(await page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'copied'))).toEqual([]);
});

test('a page knows that there is a mouse, so it shows what stands below one', async () => {
  const guest = await openView(`${origin}/mouse`);
  await vi.waitFor(() => expect(guest.state.title).toBe('true'));
});

test('a page knows that nobody is asked for a passkey or an account, so it offers its other ways to sign in', async () => {
  const guest = await openView(`${origin}/sign-in`);
  // The page finds neither `PublicKeyCredential` nor `IdentityCredential` in its window, else its
  // title would be `waits`.
  await vi.waitFor(() => expect(guest.state.title).toBe('wants a password'));
});

test('a page that tells something without end can be silenced, and used again', async () => {
  const guest = await openGuest('/pesters');
  await click(250, 125);
  const message = page.getByRole('alertdialog');
  await message.getByRole('button', { name: 'Close' }).click();
  // The second message offers this button, after one has been closed. It ends the loop that
  // `Close` alone would go on with.
  await message.getByRole('button', { name: 'No more messages' }).click();
  // What is clicked while the page still stands is dropped. A click too many would begin the way to the next one anew.
  await vi.waitFor(async () => {
    if (!requests.includes('/next')) await click(50, 25);
    expect(guest.state.url).toBe(`${origin}/next`);
  });
});

test('a frame of another site that tells something without end can be silenced, and used again', async () => {
  await openGuest('/hounded');
  const message = page.getByRole('alertdialog');
  await vi.waitFor(async () => {
    // Falls in the frame. It is repeated until the message is there, as the frame may not listen
    // yet when its page is ready.
    await click(100, 50);
    expect(await message.count()).toBe(1);
  });
  await message.getByRole('button', { name: 'Close' }).click();
  await message.getByRole('button', { name: 'No more messages' }).click();
  // What it begins anew ends by itself.
  requests = [];
  await vi.waitFor(async () => {
    await click(100, 50);
    // The frame sends `/heard` once for each click that it hears, before it begins to pester. A
    // second one so proves that the loop of the first has ended.
    expect(requests.filter((url) => url === '/heard').length).toBeGreaterThan(1);
  });
});

test('a page that asks for a text gets what is written, or nothing', async () => {
  const guest = await openGuest('/');
  const question = page.getByRole('alertdialog');
  // The field begins with `Ann`, and an `a` at its end makes `Anna`. In the second round Escape
  // throws away the `b`; `prompt` then answers null, which the title shows as a word.
  for (const [keys, answer] of [
    [['End', 'a', 'Enter'], 'Anna'],
    [['b', 'Escape'], 'null'],
  ] as const) {
    await click(150, 25);
    await question.waitFor();
    for (const key of keys) await page.keyboard.press(key);
    await vi.waitFor(() => expect(guest.state.title).toBe(answer));
  }
});

test('a page that tells something by itself gives no button the keyboard, and one that was clicked does', async () => {
  const message = page.getByRole('alertdialog');
  const guest = await openView(`${origin}/tells`);
  await message.waitFor();
  // The box has the focus and not its button, so an Enter that was meant for something else closes
  // nothing.
  expect(await message.evaluate((box) => box.matches(':focus'))).toBe(true);
  await message.getByRole('button').click();
  await vi.waitFor(() => expect(guest.state.title).toBe('told'));

  await openGuest('/pesters');
  await click(250, 125);
  await message.waitFor();
  // Closes the message only because its button has the keyboard here, as the page was clicked just
  // before. The next message then offers to silence the page.
  await page.keyboard.press('Enter');
  await message.getByRole('button', { name: 'No more messages' }).click();
});

test('a page that asks about a key in it hears Enter, also after other keys elsewhere', async () => {
  await openGuest('/keys');
  const key = { key: 'F6', code: 'F6', keyCode: 117, location: 0, isRepeat: false, modifiers: 0, text: '' };
  const question = page.getByRole('alertdialog');
  // This key goes to the window and not to the guest. `F6` comes after it, so the question still
  // follows from what the person did last, and Enter may answer it.
  await page.keyboard.press('a');
  await tell({ kind: 'key', type: 'keyDown', ...key });
  await question.waitFor();
  await page.keyboard.press('Enter');
  await question.waitFor({ state: 'detached' });
});

test('what is typed in a page that waits for an answer is there afterwards', async () => {
  const guest = await openGuest('/keys');
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  const key = { key: 'F6', code: 'F6', keyCode: 117, location: 0, isRepeat: false, modifiers: 0, text: '' };
  await tell({ kind: 'key', type: 'keyDown', ...key });
  const question = page.getByRole('alertdialog');
  await question.waitFor();
  // The page stands still in `confirm` when these come. They have to wait for its end and then
  // arrive in the same order.
  for (const text of ['typed ', 'meanwhile']) await tell({ kind: 'text', text });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await vi.waitFor(() => expect(guest.state.title).toBe('typed meanwhile'));
});

test('a page that tells something each time it loads itself anew can be silenced, too', async () => {
  const guest = await openGuest('/');
  await click(250, 225);
  const message = page.getByRole('alertdialog');
  // The first one may be told before the page itself is.
  await message.getByRole('button', { name: 'Close' }).click();
  await message.getByRole('button', { name: 'Close' }).click();
  // Each message comes from a new load of `/asks`. The button is here all the same, so what was
  // told before counts beyond a single page.
  await message.getByRole('button', { name: 'No more messages' }).click();
  guest.load(`${origin}/next`);
  await isAt(guest, '/next');
});

// The number is the height of the click at x 250: 25 presses `hang`, whose script loops for ever,
// and 175 `wait`, whose script waits for an answer that does not come.
test.each([
  ['hangs', 25, '/hangs', 'localhost'],
  ['waits for its site', 175, '/never', '127.0.0.1'],
])(
  'a page that %s asks before it is closed, and who leaves it gets to where they want',
  async (_what, y, asked, host) => {
    const guest = await openGuest('/');
    await click(250, y);
    await vi.waitFor(() => expect(requests).toContain(asked));
    // A second try waits in the page, and begins it all anew.
    await click(250, y);
    const mayClose = guest.mayClose();
    await page
      .getByRole('alertdialog', { name: 'Close this page?' })
      .getByRole('button', { name: 'Keep open' })
      .click();
    expect(await mayClose).toBe(false);
    const next = `${origin.replace('localhost', host)}/next`;
    guest.load(next);
    await vi.waitFor(() => expect(guest.state).toMatchObject({ url: next, title: 'page /next' }));
  },
);

/**
 * Ends with a page that is still busy in `work()` and an order to go to `/next` that the person
 * has taken back. The page learns of that order only when `isWorking` turns false:
 * `onbeforeunload` then sets the title to `asked`.
 */
async function stayOnBusyPage() {
  const guest = await openGuest('/');
  await click(250, 275);
  await vi.waitFor(() => expect(requests).toContain('/works'));
  guest.load(`${origin}/next`);
  const question = page.getByRole('alertdialog', { name: 'Leave this page?' });
  await question.getByRole('button', { name: 'Stay' }).click();
  return { guest, question };
}

test('a page that is busy for long asks before it is left, and goes on when the person stays', async () => {
  const { guest, question } = await stayOnBusyPage();
  isWorking = false;
  // The script is done soon after the switch, but not at once, and clicks before that may be lost.
  // So the test clicks until the field has the focus.
  await vi.waitFor(async () => {
    await click(50, 175);
    expect(guest.state.title).toBe('focused');
  });
  expect(await question.count()).toBe(0);
  // The order that was taken back must not be carried out later, when the page is free to hear of
  // it.
  expect(requests).not.toContain('/next');
  guest.load(`${origin}/next`);
  await question.getByRole('button', { name: 'Leave' }).click();
  await isAt(guest, '/next');
});

test('who stays on a busy page can leave it at the moment when it learns of that', async () => {
  const { guest, question } = await stayOnBusyPage();
  // Listens before the page is let go, or the change of the title could pass unheard.
  const asked = new Promise<void>((resolve) => {
    guest.on('changed', ({ title }) => title === 'asked' && resolve());
  });
  isWorking = false;
  await asked;
  // Comes just as the page hears of the first order. The `Stay` was meant for that one and must
  // not stop this one.
  guest.load(`${origin}/next`);
  await question.getByRole('button', { name: 'Leave' }).click();
  await isAt(guest, '/next');
});

test('a form is sent again only when the person says so, and one that is sent for the first time asks nothing', async () => {
  const guest = await openGuest('/');
  await click(15, 210);
  await isAt(guest, '/order');
  const question = page.getByRole('alertdialog', { name: 'Send the form again?' });
  guest.reload();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // The load that was given up has to end, and the page with its answer is still the one that
  // shows.
  await vi.waitFor(() => expect(guest.state).toMatchObject({ isLoading: false, title: 'page /order' }));
  // `GuestRequests` breaks off a repeated form before it is sent, so the site has had it once.
  expect(requests).toEqual(['/', 'POST /order']);
  guest.reload();
  await question.getByRole('button', { name: 'Send again' }).click();
  await vi.waitFor(() => expect(requests).toEqual(['/', 'POST /order', 'POST /order']));
});

// The numbers are x, y and the modifiers. The click at 315 and 160 presses a button outside the
// form, which sends it by `submit()`, without any click on the form's own button.
test.each([
  ['its button', 15, 260, 0],
  ['a script', 315, 160, 0],
  ['its button with Ctrl', 15, 260, 2],
])('a form that %s sends to a new window keeps what it holds', async (_way, x, y, modifiers) => {
  const guest = await openGuest('/');
  await click(x, y, { modifiers });
  await isAt(guest, '/order');
  // The body is the third entry, `pay & go` as forms encode it. The hidden field is named
  // `action`, so in a script `form.action` is that field and not the address.
  expect(requests).toEqual(['/', 'POST /order', 'action=pay+%26+go']);
});

test('the keys of browsers are told of when the page has no use for them', async () => {
  await openGuest('/keys');
  const key = { kind: 'key', location: 0, isRepeat: false, text: '' } as const;
  for (const letter of ['R', 'L']) {
    const pressed = { ...key, key: letter.toLowerCase(), code: `Key${letter}`, keyCode: letter.charCodeAt(0) };
    await tell({ ...pressed, type: 'keyDown', modifiers: 2 });
    // The release is sent as well, and must not be told of as a second unused key.
    await tell({ ...pressed, type: 'keyUp', modifiers: 2 });
  }
  const unused = () => page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'unused-key'));
  // The page answers false to `KeyR` and so keeps it. Only the other chord is left to the program.
  await vi.waitFor(async () => expect(await unused()).toEqual([{ kind: 'unused-key', chord: 'Ctrl+KeyL' }]));
});

test('a page that has crashed leaves all such keys to the program', async () => {
  const guest = await openGuest('/');
  // An address of Chromium that makes the process of the page crash.
  guest.load('chrome://crash');
  const told = (kind: string) => page.evaluate((name) => guestView.messages.filter((one) => one.kind === name), kind);
  await vi.waitFor(async () => expect(await told('crashed')).toHaveLength(1));
  const key = { key: 'F5', code: 'F5', keyCode: 116, location: 0, isRepeat: false, modifiers: 8, text: '' };
  await tell({ kind: 'key', type: 'keyDown', ...key });
  await vi.waitFor(async () => expect(await told('unused-key')).toMatchObject([{ chord: 'Shift+F5' }]));
});

test('a page that hangs leaves the keys of browsers to the program, each once', async () => {
  const guest = await openGuest('/');
  await click(250, 25);
  await vi.waitFor(() => expect(requests).toContain('/hangs'));
  const told = () => page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'unused-key'));
  // Ctrl+R, where the layout has it in the place of O.
  const key = { key: 'r', code: 'KeyO', keyCode: 82, location: 0, isRepeat: false, modifiers: 2, text: '' };
  await tell({ kind: 'key', type: 'keyDown', ...key });
  await vi.waitFor(async () => expect(await told()).toMatchObject([{ chord: 'Ctrl+KeyR' }]));
  // Does what the program would do on hearing the chord, though the old page still hangs.
  guest.reload();
  await vi.waitFor(() => expect(requests.filter((url) => url === '/')).toHaveLength(2));
  await isAt(guest, '/');
  // The reloaded page is alive again, and the key that the old one did not hear must not come back
  // as a second message.
  expect(await told()).toHaveLength(1);
});

test('a key about which the page asks the person is its own, however long they think', async () => {
  await openGuest('/keys');
  const key = { key: 'F6', code: 'F6', keyCode: 117, location: 0, isRepeat: false, modifiers: 0, text: '' };
  await tell({ kind: 'key', type: 'keyDown', ...key });
  const question = page.getByRole('alertdialog');
  await question.waitFor();
  // Longer than `SILENCE_MS`, which is imported so that the wait follows when its value changes.
  await delay(SILENCE_MS + 100);
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(await page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'unused-key'))).toEqual([]);
});

test('a field with suggestions shows those that go with what is written, and takes the chosen one', async () => {
  const guest = await openGuest('/');
  await click(350, 125);
  await tell({ kind: 'text', text: 'o' });
  const latest = () => page.evaluate(() => guestView.messages.findLast(({ kind }) => kind === 'suggestions'));
  // `Cat` has no `o` and drops out. `Dog` has a label of its own, while `Horse` gets its value for
  // one.
  const options = [
    { value: 'Dog', label: 'friend' },
    { value: 'Horse', label: 'Horse' },
  ];
  await vi.waitFor(async () => expect(await latest()).toMatchObject({ suggestions: { options } }));
  await tell({ kind: 'chosen', value: 'Horse' });
  await vi.waitFor(() => expect(guest.state.title).toBe('Horse'));
});

test.each([
  ['ends the fullscreen view of a page', 250, 'full', 'small'],
  ['takes the mouse from a page that holds it', 150, 'held', 'free'],
])('Escape %s', async (_what, x, before, after) => {
  // At y 75 the click at x 250 presses `fill` and the one at x 150 `hold`. Both change the title
  // again when the browser ends what they began.
  const guest = await openGuest('/');
  await click(x, 75);
  await vi.waitFor(() => expect(guest.state.title).toBe(before));
  const escape = { key: 'Escape', code: 'Escape', keyCode: 27, location: 0, isRepeat: false, modifiers: 0, text: '' };
  await tell({ kind: 'key', type: 'keyDown', ...escape });
  await vi.waitFor(() => expect(guest.state.title).toBe(after));
});

test('an address with a name and a password signs in, also later guests, and is known without them', async () => {
  const addresses = new Set<string>();
  const visit = async (guest: Guest, signIn: string, path: string) => {
    requests = [];
    guest.load(origin.replace('//', `//${signIn}`) + path);
    await isAt(guest, path);
    // The site notes who came beside each path. Without the paths, the sign-ins remain in their
    // order.
    return requests.filter((request) => request !== path);
  };
  const guest = await openGuest('/');
  guest.on('changed', ({ url }) => addresses.add(url));
  // The first request goes without the name and gets a 401; the second one brings it. `%40` has
  // become `@` by then.
  expect(await visit(guest, 'ann:p%40ss@', '/members')).toEqual(['', 'ann:p@ss']);
  // The browser still knows the first name for this site and would use it again. `SignIns`
  // therefore leaves the new one in the address, but only for the browser.
  expect((await visit(guest, 'bob:p%40ss@', '/members/bob')).at(-1)).toBe('bob:p@ss');
  expect((await visit(await openGuest('/'), '', '/members/later')).at(-1)).toBe('bob:p@ss');
  // A site that refuses is not asked for ever.
  expect((await visit(guest, 'eve:wrong@', '/members/eve')).length).toBeLessThan(5);
  // The names went through `load` in plain view, yet no state may have shown them.
  expect([...addresses].filter((url) => url.includes('@'))).toEqual([]);
});

test('the address of a site that speaks no HTTPS fails for that reason', async () => {
  const guest = await openGuest('/');
  guest.load(origin.replace('http', 'https'));
  // The protocol says only that the page failed. `errorOf` then reads the code from the browser's
  // own error page and leaves out the `ERR_` before it.
  await vi.waitFor(() => expect(guest.state.failure).toBe('SSL_PROTOCOL_ERROR'));
});

test('a page that takes its title away keeps its name', async () => {
  const guest = await openGuest('/');
  await click(50, 175);
  await vi.waitFor(() => expect(guest.state.title).toBe('focused'));
  const titles = new Set<string>();
  guest.on('changed', ({ title }) => titles.add(title));
  const key = { key: 'Backspace', code: 'Backspace', keyCode: 8, location: 0, isRepeat: false, modifiers: 0, text: '' };
  await tell({ kind: 'text', text: 'a' });
  // Empties the field, and the page with it its title. That must not reach the state, so `a` and
  // `b` are the only titles heard of.
  await tell({ kind: 'key', type: 'keyDown', ...key });
  await tell({ kind: 'text', text: 'b' });
  await vi.waitFor(() => expect([...titles]).toEqual(['a', 'b']));
});

test('a page that changes its title all the time does not keep the window busy', async () => {
  const guest = await openView(`${origin}/restless`);
  // The page ends with a million letters, of which 1000 are kept. When they are there, the 300
  // changes before them are over, and the messages can be counted.
  await vi.waitFor(() => expect(guest.state.title).toBe('x'.repeat(1000)));
  const told = await page.evaluate(() => guestView.messages.filter(({ kind }) => kind === 'title').length);
  expect(told).toBeLessThan(100);
});

test('a page whose end never comes has its title', async () => {
  const guest = await openGuest('/');
  guest.load(`${origin}/endless`);
  await isAt(guest, '/endless');
});

test('a page that cannot be reached says why, and comes when it can be', async () => {
  const guest = await openGuest('/');
  guest.load('http://localhost:9/');
  await vi.waitFor(() => expect(guest.state.failure).toBeDefined());
  expect(guest.state).toMatchObject({ url: 'http://localhost:9/' });
  // The browser tries again by itself, too, and shows nothing new when that fails.
  const loads: GuestState[] = [];
  const stop = guest.on('changed', (state) => loads.push(state));
  guest.reload();
  await vi.waitFor(() => expect(loads.at(-1)?.isLoading).toBe(false));
  stop();
  // The failure has to stay in every state while the page is tried again, for what shows is still
  // the page of that failure.
  expect(loads.filter(({ failure }) => failure === undefined)).toEqual([]);
  guest.load(`${origin}/again`);
  await isAt(guest, '/again');
  expect(guest.state.failure).toBeUndefined();
});

test('a page that breaks off before it is drawn says so: what shows is the page before', async () => {
  const guest = await openGuest('/');
  guest.load(`${origin}/broken`);
  // The browser gives no reason here. `GuestStatus` finds a document without any element after the
  // load has ended, and takes that for a broken connection.
  await vi.waitFor(() => expect(guest.state).toMatchObject({ failure: 'ConnectionClosed', title: '' }));
  guest.load(`${origin}/next`);
  await isAt(guest, '/next');
  expect(guest.state.failure).toBeUndefined();
});

test('the first address of a guest is on its way until it has failed', async () => {
  // Whether the first events of the browser come before or after the address differs from run to
  // run, so one attempt would prove little.
  for (let attempt = 0; attempt < 5; attempt++) {
    const guest = await openView('');
    const states: GuestState[] = [];
    guest.on('changed', (state) => states.push(state));
    guest.load('http://localhost:9/');
    await vi.waitFor(() => expect(guest.state.failure).toBeDefined());
    expect(states.filter(({ url, isLoading }) => url === '' && !isLoading)).toEqual([]);
  }
});

test('an address that is given right after one that fails shows its page, and nothing of the failure', async () => {
  const guest = await openGuest('/');
  for (let attempt = 0; attempt < 10; attempt++) {
    guest.load('http://localhost:9/');
    // Looks every millisecond, so that the next address follows as closely as it can on the
    // failure, while the guest is still learning about it.
    await vi.waitFor(() => expect(guest.state.failure).toBeDefined(), { interval: 1 });
    guest.load(`${origin}/next`);
    await isAt(guest, '/next');
    await vi.waitFor(() => expect(guest.state.isLoading).toBe(false));
    expect(guest.state.failure).toBeUndefined();
  }
  // So does one that waits in the history.
  guest.load('http://localhost:9/');
  // Waits until the failed page is quite there. Going back from it needs no new address, and its
  // failure must not stick to the page before.
  await vi.waitFor(() => expect(guest.state).toMatchObject({ title: '', isLoading: false }));
  guest.goBack();
  await isAt(guest, '/next');
});

test('a site of the internet reaches nothing of this computer', async () => {
  const guest = await openGuest('/');
  guest.load(strangerUrl);
  // The two tries end in any order, so their words are sorted before they are compared.
  await vi.waitFor(() => expect(guest.state.title.split(' ').toSorted()).toEqual(['no-fetch', 'no-socket']));
  // The titles alone would not do: a request may reach the site even if the page does not get the
  // answer.
  expect(requests).toEqual(['/']);
});

test('a site hears nothing from a page that only hints at it or leads to it', async () => {
  let connections = 0;
  const hinted = createServer();
  // Counts connections and not requests, since `preconnect` sends none and would still tell the
  // site something.
  hinted.on('connection', () => (connections += 1));
  await new Promise<void>((resolve) => hinted.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void hinted.close());
  // Allows what the person opens, where `askedBy` is undefined, and refuses what the page begins.
  // None of the tests from here on takes its rules back, and each sets its own.
  program.shell.guests.setRules({ asksAbout: [], decide: ({ askedBy }) => (askedBy ? 'refuse' : 'allow') });
  const guest = await openView(`${origin}/hints?${(hinted.address() as AddressInfo).port}`);
  await vi.waitFor(() => expect(guest.state.title).toBe('hinted'));
  expect(connections).toBe(0);
});

test.each([
  ['of the web can call somebody', () => origin, 'function function'],
  ["of the program's own can call nobody", () => 'https://program.invalid', 'undefined undefined'],
])('a page %s, itself and from a frame in it', async (_whose, site, expected) => {
  // The frame has a `window` of its own, from which a page could take what its own one lacks. So
  // both are looked at.
  const page = `<title></title><body><script>
    const frame = document.body.appendChild(document.createElement('iframe'));
    document.title = [typeof RTCPeerConnection, typeof frame.contentWindow.RTCPeerConnection].join(' ');
  </script>`;
  // Makes a new response for each request, as the body of one can be read only once.
  const answer = () => new Response(page, { headers: { 'content-type': 'text/html' } });
  program.shell.guests.setRules({ asksAbout: [], decide: answer });
  const guest = await openView(`${site()}/calls`);
  await vi.waitFor(() => expect(guest.state.title).toBe(expected));
});

test('a page leaves no word for the next site in the name of its window', async () => {
  const answer = ({ url }: { url: string }) => {
    // `name` is the name of the window. It belongs to the window and not to the page, so without
    // care it could outlive the change of the site.
    const script = url.includes('first')
      ? "name = 'secret'; document.title = 'left'"
      : "document.title = 'found ' + name";
    return new Response(`<script>${script}</script>`, { headers: { 'content-type': 'text/html' } });
  };
  program.shell.guests.setRules({ asksAbout: [], decide: answer });
  const guest = await openView('https://first.invalid/');
  await vi.waitFor(() => expect(guest.state.title).toBe('left'));
  guest.load('https://second.invalid/');
  // A word that came through would stand behind `found`. The space is optional, as the browser
  // trims titles.
  await vi.waitFor(() => expect(guest.state.title).toMatch(/^found ?$/));
});

test('a page that another one has made itself asks in the name of that one', async () => {
  const askers: (string | undefined)[] = [];
  program.shell.guests.setRules({
    asksAbout: [],
    decide({ url, askedBy }) {
      // The page and the `blob:` one that it makes are let through. The third address, to which
      // that one leads, is where the asker matters.
      if (!url.endsWith('/from-blob')) return 'allow';
      askers.push(askedBy);
      return 'refuse';
    },
  });
  await openView(`${origin}/blob`);
  // A `blob:` page has the origin of the one that made it, and `arrive` in `GuestRequests` takes
  // that for its site.
  await vi.waitFor(() => expect(askers).toEqual([`${origin}/`]));
});

test('a page that is left for the one before asks in its own name until that one is there', async () => {
  let isThere = true;
  const earlier = createServer((_request, response) => {
    // The browser keeps no missing page in memory, from where it would come back without a request.
    if (isThere) response.writeHead(404, { 'content-type': 'text/html', 'cache-control': 'no-store' }).end('earlier');
  });
  await new Promise<void>((resolve) => earlier.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void earlier.close());
  const earlierUrl = `http://earlier.localhost:${(earlier.address() as AddressInfo).port}/`;
  const askers = new Set<string | undefined>();
  // Refusing the script is what makes the page ask again, up to its 20 tries.
  program.shell.guests.setRules({
    asksAbout: ['*://*/own.js'],
    decide({ isPage, askedBy }) {
      if (isPage) return 'allow';
      askers.add(askedBy);
      return 'refuse';
    },
  });
  const guest = await openView(earlierUrl);
  await vi.waitFor(() => expect(guest.state).toMatchObject({ url: earlierUrl, isLoading: false }));
  // From now on this server answers nothing. The way back begins but does not end, so the page
  // goes on asking while the earlier one is on its way.
  isThere = false;
  guest.load(`${origin}/goes-back?${earlierUrl}`);
  await vi.waitFor(() => expect(guest.state.title).toBe('asked'));
  // While the guest goes back, the address that was allowed last is that of the earlier site.
  // `shownUrl` still names the page that shows, and that one counts.
  expect([...askers]).toEqual([`${origin}/`]);
});

test('a page whose script waits for its server lets in that of another one of this computer', async () => {
  // The pattern covers `/works` as well, so the requests that the script waits for pass through
  // the rules while the next page is already on its way.
  program.shell.guests.setRules({ asksAbout: ['*://localhost*'], decide: () => 'allow' });
  const next = `http://localhost:${new URL(strangerUrl).port}/`;
  const guest = await openView(`${origin}/waits?${new URL(next).port}`);
  // The server of the stranger, here under the name `localhost`. It is reached although the old
  // page keeps its script busy for half a second.
  await vi.waitFor(() => expect(guest.state.url).toBe(next));
});

test('a request that the rules refuse is not sent, and the old page stays', async () => {
  const guest = await openGuest('/');
  const refused: string[] = [];
  program.shell.guests.setRules({
    asksAbout: [],
    decide({ url, isPage, askedBy }) {
      // By itself the browser tries failed pages again, also those of the tests before.
      if (!isPage || askedBy === undefined || !url.startsWith(origin)) return 'allow';
      refused.push(url);
      return 'refuse';
    },
  });
  await click(50, 25);
  await vi.waitFor(() => expect(refused).toEqual([`${origin}/next`]));
  // The button is one of the old page, so the second refusal also shows that this page is still
  // there and takes clicks.
  await click(50, 125);
  await vi.waitFor(() => expect(refused).toEqual([`${origin}/next`, `${origin}/opened`]));
  // The person may go there.
  guest.load(`${origin}/typed`);
  await isAt(guest, '/typed');
  // Neither `/next` nor `/opened` has reached the site. What the person opens has no asker, and so
  // the rules let it pass.
  expect(requests).toEqual(['/', '/typed']);
});
