import { once } from 'node:events';
import { appendFileSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { graphql } from 'graphql';
import { createSample } from './sampleRepositories';
import { SampleGitHub } from './SampleGitHub';
import { schema } from './schema';

const SLOW_MS = 30_000;

/** Git asks it in place of `ssh`: it serves the sample's repositories, and leaves all other hosts to ssh. */
const sshScript = (repositories: string) => `#!/bin/sh
for word; do host=$command; command=$word; done
case "$host" in
  git@github.com) cd '${repositories}' && exec sh -c "$command" ;;
  *) exec ssh "$@" ;;
esac
`;

interface RunningGitHub {
  /** With these variables GitHub's own tool, and git, ask the sample. */
  environment: Record<string, string>;
  close(): void;
}

/** Answers GitHub's command-line tool, over a socket in the folder. */
export async function startGitHub({ folder }: { folder: string }): Promise<RunningGitHub> {
  const [settings, ssh, socket] = ['settings', 'ssh', 'socket'].map((name) => join(folder, name)) as [
    string,
    string,
    string,
  ];
  mkdirSync(settings, { recursive: true });
  createSample(folder);
  writeFileSync(join(settings, 'config.yml'), `git_protocol: ssh\nprompt: disabled\nhttp_unix_socket: ${socket}\n`);
  writeFileSync(ssh, sshScript(join(folder, 'repositories')));
  rmSync(socket, { force: true });

  const sample = new SampleGitHub(folder);
  const server = createServer((request, response) => {
    const answer = (status: number, body: unknown) =>
      response
        .writeHead(status, { 'content-type': 'application/json', 'x-oauth-scopes': 'repo, read:org, gist' })
        .end(JSON.stringify(body));
    const { mode } = sample.state;
    if (mode === 'out-of-reach') return void request.destroy();
    if (mode === 'signed-out') return void answer(401, { message: 'Bad credentials' });
    const reply = async () => {
      if (request.url !== '/graphql') return answer(200, {});
      const { query, variables } = (await json(request)) as { query: string; variables?: Record<string, unknown> };
      const [, name = 'query'] = /(?:query|mutation)\s+(\w+)/.exec(query) ?? [];
      appendFileSync(join(folder, 'requests.log'), `${name}\n`);
      const result = await graphql({ schema, source: query, rootValue: sample.answers, variableValues: variables });
      return answer(200, result);
    };
    setTimeout(
      () => void reply().catch((error: unknown) => answer(400, { message: String(error) })),
      mode === 'slow' ? SLOW_MS : 0,
    );
  });
  server.listen(socket);
  await once(server, 'listening');
  return {
    // The shell reads it: where temporary files lie, a computer may let nothing run.
    environment: { GH_CONFIG_DIR: settings, GH_TOKEN: 'sample', GIT_SSH_COMMAND: `sh '${ssh}'` },
    close: () => void server.close(),
  };
}
