import type { ServerResponse } from 'node:http';
import type { Account } from '../account/Account';
import { SIGN_IN_PATH } from '../mcp/McpSignIns';
import type { McpSignIns } from '../mcp/McpSignIns';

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

/** The pages that people see when they sign in. Their addresses hold a secret, so they need no credentials. */
export const serveSignInPage =
  (account: Account, mcpSignIns: McpSignIns) => (path: string, query: URLSearchParams, response: ServerResponse) => {
    const [, token] = /^\/sign-in\/([0-9a-f]+)$/.exec(path) ?? [];
    if (token === undefined && path !== SIGN_IN_PATH) return false;
    const isKnown = token === undefined ? mcpSignIns.finish(query) : account.openPage(token);
    response
      .writeHead(isKnown ? 200 : 404, { 'content-type': 'text/html; charset=utf-8', 'referrer-policy': 'no-referrer' })
      .end(
        isKnown
          ? page('You are signed in', 'You can close this page and go back to Vorn.')
          : page('This sign-in is over', 'Start again in Vorn.'),
      );
    return true;
  };
