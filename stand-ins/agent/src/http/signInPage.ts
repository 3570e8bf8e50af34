import type { ServerResponse } from 'node:http';
import type { Account } from '../account/Account';

const page = (title: string, text: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; font: 1rem/1.5 system-ui, sans-serif }
  main { max-width: 28rem; margin: 20vh auto; padding: 0 1rem }
</style>
<main><h1>${title}</h1><p>${text}</p></main>
</html>
`;

/** The page that people open to sign in. Its address holds a secret, so it needs no credentials. */
export const serveSignInPage =
  (account: Account) => (path: string, query: URLSearchParams, response: ServerResponse) => {
    const [, token] = /^\/sign-in\/([0-9a-f]+)$/.exec(path) ?? [];
    if (token === undefined) return false;
    const isKnown = account.openPage(token);
    const code = (query.get('code') ?? '').replace(/[^\w-]/g, '');
    response
      .writeHead(isKnown ? 200 : 404, { 'content-type': 'text/html; charset=utf-8', 'referrer-policy': 'no-referrer' })
      .end(
        isKnown
          ? page('You are signed in', `The code ${code} is confirmed. You can close this page and go back to Vorn.`)
          : page('This sign-in is over', 'Start again in Vorn.'),
      );
    return true;
  };
