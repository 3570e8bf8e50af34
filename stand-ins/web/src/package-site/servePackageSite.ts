/*
 * Plays a package site, from signing in to downloading a model. The sign-in page hands out a code,
 * the code is exchanged for a token, the token for a key, and the key opens the account, the
 * catalog and the file. Each of these is a signed text that names its account, so no sign-in has
 * to be remembered between requests. What the handler does keep is a list of planned faults, which
 * is consulted before any route.
 */
import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { json, text } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';
import { escapeHtml } from '../escapeHtml';
import { accountOfKey, readSigned, type SiteAccount, siteAccounts, signFor } from './accounts';
import { siteModels, TINY_FILE, tinyModelFile } from './siteModels';

/**
 * `path` must equal the request's path exactly, without its query. A fault with a delay but no
 * status just makes the regular answer late.
 */
interface Fault {
  path: string;
  /** Answers this in place of what is asked. */
  status?: number;
  /** Milliseconds before the answer. */
  delay?: number;
  /** How often; for ever without it. */
  times?: number;
}

interface Visit {
  request: IncomingMessage;
  response: ServerResponse;
  /** The site's own address. */
  origin: string;
  query: URLSearchParams;
  /** What stands behind `Bearer`. */
  bearer: string | undefined;
}

/**
 * Inserts both texts as they are, so callers have to escape whatever comes from a request.
 */
const page = (title: string, content: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; font: 1rem/1.5 system-ui, sans-serif }
  main { max-width: 28rem; margin: 16vh auto; padding: 0 1rem }
  a { display: block; margin: .5rem 0; padding: .6rem .9rem; border: 1px solid #8886; border-radius: .6rem; color: inherit; text-decoration: none }
  a:hover, a:focus-visible { border-color: currentcolor }
  small { display: block; opacity: .7 }
</style>
<main><h1>${title}</h1>${content}</main>
</html>
`;

/**
 * `void` lets a handler answer and return in one statement. The referrer policy keeps the page's
 * address, with its `state` and challenge, from being passed on by its links.
 */
const answerPage = ({ response }: Visit, content: string, status = 200) =>
  void response
    .writeHead(status, { 'content-type': 'text/html; charset=utf-8', 'referrer-policy': 'no-referrer' })
    .end(content);
/**
 * Asks for no more than the response, so that it also works where there is no whole visit, as
 * after a failed route.
 */
const answer = ({ response }: Pick<Visit, 'response'>, status: number, body: unknown) =>
  void response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));

/** Only a program on this computer gets a person's answer. */
function isLoopback(address: string): boolean {
  // `canParse` goes first because `new URL` throws on anything else. The host is compared as a
  // whole, so 'localhost.example' does not pass.
  return URL.canParse(address) && ['127.0.0.1', 'localhost', '[::1]'].includes(new URL(address).hostname);
}

function showSignIn(visit: Visit) {
  const { query } = visit;
  const redirect = query.get('redirect_uri') ?? '';
  // Has to come before `back` is used, which builds its links from this address.
  if (!isLoopback(redirect)) return answerPage(visit, page('This link is not valid', ''), 400);
  const back = (result: Record<string, string>) => {
    const address = new URL(redirect);
    const state = query.get('state');
    for (const [name, value] of Object.entries({ ...result, ...(state && { state }) })) {
      address.searchParams.set(name, value);
    }
    return escapeHtml(address.href);
  };
  const challenge = query.get('code_challenge') ?? '';
  // The challenge travels inside the signed code, where `giveToken` finds it again. It must
  // contain no dot, since `readSigned` splits at dots; base64url has none.
  const choices = siteAccounts.map(
    ({ id, title, note }) =>
      `<a href="${back({ code: signFor('code', id, challenge) })}"><b>${title}</b><small>${note}</small></a>`,
  );
  const deny = `<a href="${back({ error: 'access_denied' })}"><b>Deny</b></a>`;
  return answerPage(visit, page('Sign in to Fernhold', `<p>As whom?</p>${choices.join('')}${deny}`));
}

async function giveToken(visit: Visit) {
  const form = new URLSearchParams(await text(visit.request));
  const signed = readSigned('code', form.get('code') ?? '');
  const proof = createHash('sha256')
    .update(form.get('code_verifier') ?? '')
    .digest('base64url');
  // The code is good only with the verifier whose SHA-256 was sent as the challenge. A sign-in
  // without a challenge fails here, as an empty detail never equals a digest.
  if (!signed || signed.detail !== proof) return answer(visit, 400, { error: 'invalid_grant' });
  const token = signFor('token', signed.account.id);
  return answer(visit, 200, { access_token: token, token_type: 'bearer', expires_in: 600 });
}

/**
 * A locked account gets its key as well; `accountOfKey` refuses it when it is used.
 */
function giveKey(visit: Visit) {
  const signed = readSigned('token', visit.bearer);
  if (!signed) return answer(visit, 401, { error: 'The sign-in is over.' });
  return answer(visit, 201, { api_key: signFor('key', signed.account.id) });
}

function tellWho(visit: Visit, { id, profile }: SiteAccount) {
  // An account with an empty profile is reported without an id, too.
  const isNameless = Object.keys(profile).length === 0;
  answer(visit, 200, { passport: { user_id: isNameless ? null : id, profile } });
}

/**
 * Any model name will do; the captured part is the file.
 */
const FILES = /^\/api\/ai\/model\/models\/[^/]+\/files\/([^/]+)\/download$/;

/** What needs a key of the site. */
function answerAccount(visit: Visit, pathname: string) {
  const account = accountOfKey(visit.bearer);
  if (!account) return answer(visit, 401, { error: 'This key is not valid.' });
  // Before the check for membership, so that a guest learns who they are but gets 403 for the
  // catalog.
  if (pathname === '/api/auth/sessions/whoami') return tellWho(visit, account);
  const [, file] = FILES.exec(pathname) ?? [];
  if (!account.isMember || (file !== undefined && file !== TINY_FILE)) {
    return answer(visit, 403, { error: 'This account has no right to it.' });
  }
  // Every remaining path that is not a file gets the catalog, whatever it is called.
  if (file === undefined) return answer(visit, 200, siteModels());
  // Points to a route that is served without a key.
  return answer(visit, 200, { download_url: `${visit.origin}/files/${TINY_FILE}.gguf` });
}

/** The package platform's site. Answers whether the request was one of its own. */
export function servePackageSite() {
  // Replaced as a whole by each POST to `/debug/faults`, so an empty list ends all faults.
  let faults: Fault[] = [];

  async function strike({ response }: Visit, pathname: string): Promise<boolean> {
    // The default of 1 is for this test alone and keeps a fault without `times` alive. One that is
    // used up is passed over, and a later one for the same path takes its turn.
    const fault = faults.find(({ path, times = 1 }) => path === pathname && times > 0);
    if (!fault) return false;
    // Counted before the wait, so that requests arriving meanwhile see the new number. With
    // `times: 2`, two requests are struck and the third goes through.
    if (fault.times !== undefined) fault.times -= 1;
    await delay(fault.delay ?? 0);
    // Answering false sends the visit on to its regular route after the delay.
    if (fault.status === undefined) return false;
    answer({ response }, fault.status, { error: 'A planned fault.' });
    return true;
  }

  async function route(visit: Visit, pathname: string): Promise<void> {
    if (await strike(visit, pathname)) return;
    const { origin, request, response } = visit;
    if (pathname === '/authorize') showSignIn(visit);
    else if (pathname === '/token') await giveToken(visit);
    else if (pathname === '/api/auth/api-keys' || pathname === '/api/iam/api-keys') giveKey(visit);
    else if (pathname === '/app/local-login-success') {
      answerPage(visit, page('You are signed in', '<p>You can close this page and go back to Vorn.</p>'));
    } else if (pathname === '/app/local-login-error') {
      answerPage(visit, page('You are not signed in', '<p>Start again in Vorn.</p>'));
    } else if (pathname === `/files/${TINY_FILE}.gguf`) {
      const file = tinyModelFile();
      response.writeHead(200, { 'content-type': 'application/octet-stream', 'content-length': file.length }).end(file);
    } else if (pathname === '/debug/faults' && request.method === 'POST') {
      ({ faults } = (await json(request)) as { faults: Fault[] });
      answer(visit, 200, { faults });
    } else if (pathname === '/.well-known/openid-configuration') {
      answer(visit, 200, {
        issuer: origin,
        authorization_endpoint: `${origin}/authorize`,
        token_endpoint: `${origin}/token`,
        response_types_supported: ['code'],
        code_challenge_methods_supported: ['S256'],
      });
    } else answerAccount(visit, pathname);
  }

  // Has to cover every path that `route` knows: one that is missing here never gets there.
  const ownPath =
    /^\/(authorize|token|files\/.*|debug\/faults|app\/local-login-.*|\.well-known\/.*|api\/(auth|iam|ai)\/.*)$/;
  return (request: IncomingMessage, response: ServerResponse, { origin, pathname, searchParams }: URL): boolean => {
    if (!ownPath.test(pathname)) return false;
    const bearer = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
    // A body that is no JSON, for instance, ends up here. Once the headers are out, no other
    // status can be sent.
    route({ request, response, origin, query: searchParams, bearer }, pathname).catch(() => {
      if (!response.headersSent) answer({ response }, 400, { error: 'The request is not valid.' });
    });
    // Says that the site takes the request; the answer follows later.
    return true;
  };
}
