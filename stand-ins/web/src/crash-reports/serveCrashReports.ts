/*
 * Takes in crash reports over HTTP and lists them on a page. A delivery is split into its items,
 * those of interest are added to the array that the caller passed in, and the page is built afresh
 * from that array on each visit. The handler tells by its return value whether a request was meant
 * for it, so that it can stand in a row with others.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { escapeHtml } from '../escapeHtml';

/** What a delivery holds: one report, or the trace of a start. */
interface CrashReport {
  /**
   * When the delivery was read here, not a time from the report. All reports of one delivery share
   * it.
   */
  receivedAt: Date;
  type: string;
  payload: {
    message?: string;
    transaction?: string;
    exception?: { values?: { type?: string; value?: string; stacktrace?: { frames?: { filename?: string }[] } }[] };
  };
}

const KEY = '0'.repeat(32);
const ENVELOPES = /^\/api\/\d+\/envelope\/$/;
const VIEWER_PATH = '/crash-reports';

/** The address by which the program reports, with the key of a project. */
export const crashReportUrl = (origin: string) => origin.replace('://', `://${KEY}@`) + '/1';

/** Each line is JSON: a head, then for each item what it is and what it holds. */
function readEnvelope(body: string): CrashReport[] {
  // Without the leading head and blank lines, heads and contents alternate: even places say what
  // an item is, odd ones hold it. This relies on each content being exactly one line.
  const [, ...lines] = body.split('\n').filter((line) => line !== '');
  const receivedAt = new Date();
  return lines.flatMap((line, index) => {
    const { type } = index % 2 === 0 ? (JSON.parse(line) as { type: string }) : { type: '' };
    const payload = lines[index + 1];
    // Drops contents themselves, which got an empty type above, as well as other kinds of items
    // and a last head that nothing follows.
    if (!['event', 'transaction'].includes(type) || payload === undefined) return [];
    return [{ receivedAt, type, payload: JSON.parse(payload) as CrashReport['payload'] }];
  });
}

function rowOf({ receivedAt, type, payload }: CrashReport): string {
  const [error] = payload.exception?.values ?? [];
  // The first exception says the most, then the name of a transaction, then a message. The bare
  // type is left when there is none of these.
  const words = error ? `${error.type}: ${error.value}` : (payload.transaction ?? payload.message ?? type);
  const place = error?.stacktrace?.frames?.at(-1)?.filename ?? '';
  // Everything here comes from outside, so each cell is escaped before it goes into the markup. Of
  // 'app/src/main.js' just 'main.js' is shown.
  const cells = [receivedAt.toLocaleTimeString('en-GB'), place.split('/').at(-1) ?? '', words].map(escapeHtml);
  return `<details><summary><time>${cells[0]}</time><i>${cells[1]}</i><span>${cells[2]}</span></summary><pre>${escapeHtml(JSON.stringify(payload, null, 2))}</pre></details>`;
}

/**
 * Puts the rows in as they are, so `rowOf` has to have escaped them.
 */
const pageOf = (reports: readonly CrashReport[]) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Crash reports</title>
<style>
  :root { color-scheme: light dark; font: .875rem/1.5 system-ui, sans-serif }
  main { max-width: 70rem; margin: 2rem auto; padding: 0 1rem }
  summary { display: grid; grid-template-columns: 5rem 14rem 1fr; gap: 1rem; padding: .4rem 0; border-top: 1px solid #8884; cursor: pointer }
  i { opacity: .7; font-style: normal; overflow: hidden; text-overflow: ellipsis }
  span { overflow-wrap: anywhere } pre { overflow: auto }
</style>
<main><h1>Crash reports</h1>${reports.map(rowOf).join('') || '<p>Nothing has been reported.</p>'}</main>
</html>
`;

/** Receives crash reports and shows them. `received` is oldest first. */
export function serveCrashReports(received: CrashReport[]) {
  return (request: IncomingMessage, response: ServerResponse, pathname: string): boolean => {
    if (pathname === VIEWER_PATH) {
      // `toReversed` makes a copy: the page shows the newest first while the array keeps its
      // order.
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(pageOf(received.toReversed()));
      return true;
    }
    // Leaves the response untouched, so that the caller can still answer.
    if (!ENVELOPES.test(pathname)) return false;
    buffer(request).then(
      (body) => {
        received.push(...readEnvelope(body.toString('utf8')));
        response.writeHead(200, { 'content-type': 'application/json' }).end('{}');
      },
      () => response.destroy(),
    );
    // Means that the request is taken, not that it is answered: the body is still being read.
    return true;
  };
}
