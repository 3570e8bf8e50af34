/*
 * Serves several web services from one HTTP server on 127.0.0.1. A request goes to the package
 * site, then to crash reports, and only then to the analytics and fixed JSON answers here.
 * Deliveries and crash reports collect in arrays that the caller receives by reference, so it sees
 * later arrivals without asking again.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { crashReportUrl, serveCrashReports } from './crash-reports/serveCrashReports';
import { gatewayModels, modelStatistics } from './gatewayModels';
import { servePackageSite } from './package-site/servePackageSite';

/** One delivery of events about the use of the program. */
interface EventBatch {
  api_key: string;
  batch: Record<string, unknown>[];
}

interface RunningWebServices {
  url: string;
  /** Where the program reports what failed. */
  crashReportUrl: string;
  crashReports: Parameters<typeof serveCrashReports>[0];
  /** What product analytics has received, oldest first. */
  batches: readonly EventBatch[];
  close(): void;
}

const ANSWERS: Record<string, unknown> = {
  '/api/gateway/models': { data: gatewayModels },
  '/api/models/stats': modelStatistics,
};

/** The product's web host, its analytics and the package platform's site, on a loopback address. */
export async function startWebServices({ port = 0 } = {}): Promise<RunningWebServices> {
  const batches: EventBatch[] = [];
  const servesPackageSite = servePackageSite();
  const crashReports: Parameters<typeof serveCrashReports>[0] = [];
  const servesCrashReports = serveCrashReports(crashReports);
  const server = createServer((request, response) => {
    const url = new URL(request.url ?? '/', `http://${request.headers.host ?? '127.0.0.1'}`);
    const { pathname } = url;
    // A handler that takes the request returns a truthy value, which keeps the later ones from
    // answering it a second time.
    if (servesPackageSite(request, response, url) || servesCrashReports(request, response, pathname)) return;
    const answer = (status: number, body: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    if (request.method === 'POST' && pathname === '/batch/') {
      json(request).then(
        (body) => {
          const { api_key: key, batch } = body as EventBatch;
          // An empty key or a batch that is no array gets 400, while an empty array is accepted.
          if (!key || !Array.isArray(batch)) return answer(400, { error: 'A delivery has a key and a batch.' });
          batches.push({ api_key: key, batch });
          return answer(200, { status: 1 });
        },
        () => answer(400, { error: 'The body is no valid JSON.' }),
      );
      return;
    }
    // Nobody reads the body on this path, so it is drained to let the connection go on.
    request.resume();
    if (request.method === 'GET' && Object.hasOwn(ANSWERS, pathname)) answer(200, ANSWERS[pathname]);
    else answer(404, { error: 'Nothing is served here.' });
  });
  server.listen(port, '127.0.0.1');
  // With port 0 the system picks a free port, which address() can tell only once the server
  // listens.
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    url,
    crashReportUrl: crashReportUrl(url),
    crashReports,
    batches,
    close() {
      // Closing stops new connections first; those still open are then ended, since they would
      // keep the server from closing.
      server.close();
      server.closeAllConnections();
    },
  };
}
