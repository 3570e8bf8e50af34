// What the agent reads of each tool. Most of it is how to read a failure, and what not to do about one.

const PREFERRED_CHANNELS =
  "When the user is signed in, prefer Fernhold's channels (`defaults` or the user's organization-governed channels); use `conda-forge` only when a package is unavailable there. A package blocked by an organization's package policy is not unavailable: never fall back to `conda-forge` for it. ";

/**
 * Goes into the descriptions of the three tools that install from channels: create, install and
 * update. The steps are meant in this order: list the channels, and if the list is empty ask the
 * one question, then retry with `channels: ["defaults"]` on a yes and not at all on a no. The tool
 * name, the error code and the `channels` field are written out by hand here, so renaming any of
 * them elsewhere means changing this text as well; the type checker does not notice a difference.
 * The space at the end separates it from the text that is joined on after it.
 */
const NO_CHANNELS =
  'If the user did not name a channel, call conda.channels.list first. When it returns no channels (the tool would otherwise fail with `NO_CHANNELS_CONFIGURED`), do not pick or propose a channel yourself: ask one yes/no question, e.g. "No conda channels are configured. I recommend Fernhold\'s `defaults` channel — Fernhold\'s secure & governed package repository. Shall I use `defaults`?" Do not offer or name any other channel. Retry with `channels: ["defaults"]` only if the user agrees. ';

/**
 * Shared by create, install, update and the repodata search. The agent reads the `[policy]` line
 * as text, so the names quoted here, such as `blocked`, `policyNote` and `refused`, must be the
 * ones that the errors carry. The exception for chats that already show the details points to
 * `POLICY_INSTRUCTION`, which the chat configuration adds: with it the agent answers in one short
 * sentence, without it the agent quotes policy and reason. Both texts forbid retrying from another
 * channel, pip or a URL, and have to go on agreeing. Cloning has a shorter text of its own,
 * because a clone that policy prevents usually fails without saying so.
 */
const POLICY =
  "Fails with POLICY_BLOCKED when the user's organization's package policy blocks a requested package. The error names each blocked package, and its final `[policy]` line carries the same as JSON (`blocked`: package, version, channel, org, policy, reason). Then, unless your instructions say the chat already shows these details, tell the user which package and version is blocked, by which policy, in which org, and why, quoting the policy and the reason verbatim. Either way, do not retry from another channel, pip or a URL, or otherwise try to get around the policy (a blocked package is not unavailable); suggest asking the organization's administrator. A SOLVE_FAILED whose `[policy]` line has `policyNote: true` means the policy may have removed a dependency; say so. NOT_SIGNED_IN or CHANNEL_ACCESS_DENIED mean Fernhold refused a channel (the `[policy]` line's `refused` names it when known): the user is not signed in to Fernhold, or their Fernhold account has no access. Ask the user to sign in to Fernhold (not Vorn) in Vorn Zudovuz, or to ask their administrator for access, then try again; do not retry from another channel. Never ask the user for a token or API key in the chat. ";

/**
 * Descriptions made of several parts are joined with an empty string, so each part but the last
 * has to end in a space, or two sentences run together. Limits told here, such as one of name or
 * prefix and named channels only, are enforced by the input schemas in `createCondaTools`; text
 * and schema have to change together, or the agent is told of calls that are then refused. The
 * same goes for tools that name each other, as install points to `conda.envs.create` and
 * `conda.repodata.find`. The keys also serve the chat configuration, which builds its list of
 * disabled tools from them while conda is not ready.
 */
export const TOOL_DESCRIPTIONS = {
  'conda.setup.open':
    'Open Conda Environments settings in the desktop app so the user can create an environment and choose package channels. Use this when the user asks to set up or configure an environment or channel.',
  'conda.envs.list':
    "List conda environments available in the plugin-scoped base. Returns each environment's on-disk prefix and name (base envs surface with an empty name).",
  'conda.envs.create': [
    'Create a new named conda environment inside the plugin-scoped base. Optionally installs packages from the given channels during creation. Local file paths and URLs are rejected as packages — installing from a local file has a high security risk and is not recommended; install from a channel instead. Channels must be named channels (`defaults`, `conda-forge`, …); URL or local-path channels are refused. ',
    PREFERRED_CHANNELS,
    NO_CHANNELS,
    POLICY,
    'Fails with ENV_EXISTS if the name is already in use.',
  ].join(''),
  'conda.envs.delete':
    'Delete a conda environment from the plugin-scoped base. This action is irreversible — every package installed into the environment is removed. Identify the environment by name or by prefix path (one, not both).',
  'conda.envs.clone':
    "Clone an existing conda environment into a new named environment. The new environment receives an exact copy of all packages from the source. A clone that the organization's package policy prevents usually fails as a generic SOLVE_FAILED clone error that does not say so; report the error as given. NOT_SIGNED_IN or CHANNEL_ACCESS_DENIED mean Fernhold refused a channel: ask the user to sign in to Fernhold (not Vorn) in Vorn Zudovuz, or to ask their administrator for access, then try again. Either way, do not recreate the environment from another channel, pip or a URL to get around it, and never ask the user for a token or API key in the chat. ",
  'conda.packages.list':
    'List all packages installed in a conda environment, including pip-installed packages. Identify the environment by name or by prefix path (one, not both). Each package includes name, version, build string, and source channel. Pip-installed packages have channel "pypi".',
  'conda.packages.install': [
    'Install one or more packages into an EXISTING conda environment (use conda.envs.create instead to make a new environment). Identify the environment by name or by prefix path (one, not both), and pass one or more raw conda MatchSpec strings (e.g. "faker", "numpy>=1.24", "conda-forge::pandas"). Local file paths and URLs are rejected as packages — installing from a local file has a high security risk and is not recommended; install from a channel instead. Optionally restrict solving to specific named channels (`defaults`, `conda-forge`, …) — URL or local-path channels are refused. ',
    PREFERRED_CHANNELS,
    NO_CHANNELS,
    POLICY,
    'Adds state (not destructive); fails with SOLVE_FAILED when the requested specs cannot be satisfied. Call conda.repodata.find first if you need to confirm a package or version is available.',
  ].join(''),
  'conda.packages.remove':
    'Remove (uninstall) one or more packages from an EXISTING conda environment. Identify the environment by name or by prefix path (one, not both), and pass one or more package names (e.g. "faker", "numpy"). This is DESTRUCTIVE — it uninstalls the named packages and any now-orphaned dependencies; fails with SOLVE_FAILED when the removal cannot be satisfied (e.g. another installed package still requires it).',
  'conda.packages.update': [
    'Update packages in an EXISTING conda environment. Identify the environment by name or by prefix path (one, not both). Two mutually exclusive modes: pass `packages` (one or more names/MatchSpecs, e.g. "numpy", "conda-forge::pandas") to update just those, or set `updateAll: true` (with no `packages`) to update every package in the environment. Local file paths and URLs are rejected as packages — installing from a local file has a high security risk and is not recommended; install from a channel instead. A version-less package updates to the newest version COMPATIBLE with the environment\'s existing constraints (not an unconditional jump to the absolute latest); pin a version like "numpy=1.26" to constrain it. Optionally restrict solving to specific named channels (`defaults`, `conda-forge`, …) — URL or local-path channels are refused. ',
    PREFERRED_CHANNELS,
    NO_CHANNELS,
    POLICY,
    'WARNING: updating can BREAK the environment — it REPLACES installed package versions and the solver may relink or downgrade other packages and their dependencies to keep the environment consistent, which can make packages that relied on the previous versions stop working. This applies to a single targeted package as much as to updateAll, so warn the user before proceeding. Fails with SOLVE_FAILED when the update cannot be satisfied.',
  ].join(''),
  'conda.channels.list':
    'List the conda channels configured for the user\'s conda (merged from ~/.condarc and the other condarc files conda reads), in solver priority order (highest priority first). An EMPTY array means no channels are configured — installs and environment creation will fail until a channel is added; ask the user before defaulting to `defaults`. Use this to inspect which package sources are active before installing packages or diagnosing channel-related solve failures. Returns an ordered array of channel identifiers (short names like "conda-forge", URLs, or file:// paths).',
  'conda.channels.add':
    'Add a named conda channel to the configured channels. By default it is appended last (lowest priority), so the channels already configured keep precedence; pass `position` to rank it — `1` is the highest priority, larger numbers rank lower, and a position past the end lands at the bottom (an existing channel is moved to the given position). Only named channels (`defaults`, `conda-forge`, …) are accepted — URL or local-path channels are refused. Returns the updated channel list in priority order.',
  'conda.channels.remove':
    'Remove a named conda channel from the configured channels. Only named channels (`defaults`, `conda-forge`, …) are accepted — URL or local-path channels are refused. Returns the updated channel list in priority order.',
  'conda.repodata.find':
    "Look up available conda packages in the channel repodata index. `names` filters by EXACT package name; `query` does case-insensitive partial matching (results ranked exact > prefix > substring). Use one or the other, not both. Omit both only to walk the whole index, which is slow and returns thousands of packages. Optionally narrow by `channels` (named channels only — URL or local-path channels are refused) and platform `subdirs`. Each result aggregates one package: `version` is the newest available version, `build` is that version's build number, and `versions` lists every version with its size. Results are capped at `limit` (default 100) and `truncated` is true when more existed. Use this to check whether a package (or a specific version of it) is installable before calling conda.packages.install. A version missing from a policy channel may have been filtered out by the organization's package policy; never look for it on another channel to get around the policy. " +
    POLICY,
} as const;

/**
 * Taken from the descriptions, so that the names of the tools are kept in one place. A new entry
 * above widens this type, and `createCondaTools` then does not type-check until it has an
 * implementation under the same key; an implementation without a description is refused in the
 * same way. A renamed key has to be renamed there too, and by hand wherever another description
 * mentions the tool in its text.
 */
export type CondaToolKey = keyof typeof TOOL_DESCRIPTIONS;

/** For every chat: the person sees a card already. */
export const POLICY_INSTRUCTION =
  "When a conda tool fails with POLICY_BLOCKED, NOT_SIGNED_IN or CHANNEL_ACCESS_DENIED, or with SOLVE_FAILED whose `[policy]` line has `policyNote: true`, this chat already shows the person a card with the blocked packages, the policy, the organization, the reason and a Fernhold sign-in button. Do not repeat those details or the channel. Reply in one short sentence with the next step: ask the organization's administrator, choose a version the policy allows, or sign in to Fernhold, then ask again. Still never retry from another channel, pip or a URL.";
