#!/usr/bin/env node
import { E as __commonJSMin, O as __toESM } from "../vorn.mjs";
import { et as serializeMessage, h as SdkErrorCode, m as SdkError, u as ReadBuffer } from "./src-CwK0oHtt-CtR1uYqX.mjs";
import process$1 from "node:process";
import { PassThrough } from "node:stream";
import { createRequire as __createRequire } from "node:module";
/**
 * Builds a CommonJS `require` for this ES module on the first call, then overwrites itself with a
 * function returning that same instance, so later calls create nothing new.
 */
function __require() {
	const require = __createRequire(import.meta.url);
	__require = () => require;
	return require;
}
// node_modules/isexe/windows.js
var require_windows = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	module.exports = isexe;
	isexe.sync = sync;
	var fs = (/* @__PURE__ */ __require())("fs");
	// Compares the end of the path with each extension, ignoring case. With ".EXE;.CMD",
	// "tool.cmd" fails the first entry and matches the second. If neither the option nor PATHEXT
	// is set, every name passes.
	function checkPathExt(path, options) {
		var pathext = options.pathExt !== void 0 ? options.pathExt : process.env.PATHEXT;
		if (!pathext) return true;
		pathext = pathext.split(";");
		// An empty entry means any extension is accepted. resolveCommandAttempt uses this by
		// passing a bare delimiter, which splits into empty strings.
		if (pathext.indexOf("") !== -1) return true;
		for (var i = 0; i < pathext.length; i++) {
			var p = pathext[i].toLowerCase();
			if (p && path.substr(-p.length).toLowerCase() === p) return true;
		}
		return false;
	}
	function checkStat(stat, path, options) {
		if (!stat.isSymbolicLink() && !stat.isFile()) return false;
		return checkPathExt(path, options);
	}
	function isexe(path, options, cb) {
		fs.stat(path, function(er, stat) {
			// `stat` is undefined when the lookup failed, so checkStat must not run in that case.
			cb(er, er ? false : checkStat(stat, path, options));
		});
	}
	function sync(path, options) {
		return checkStat(fs.statSync(path), path, options);
	}
}));
// node_modules/isexe/mode.js
var require_mode = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	module.exports = isexe;
	isexe.sync = sync;
	var fs = (/* @__PURE__ */ __require())("fs");
	function isexe(path, options, cb) {
		fs.stat(path, function(er, stat) {
			cb(er, er ? false : checkStat(stat, options));
		});
	}
	function sync(path, options) {
		return checkStat(fs.statSync(path), options);
	}
	function checkStat(stat, options) {
		return stat.isFile() && checkMode(stat, options);
	}
	// Tests the execute bits for others, then group, then owner, the last two only if the ids
	// match. Mode 754 octal with gid 100 passes for a caller in group 100 through the 010 bit, but
	// fails for an unrelated non-root user because the last digit, 4, lacks the 1 bit. The result
	// is truthy or falsy, not strictly boolean.
	function checkMode(stat, options) {
		var mod = stat.mode;
		var uid = stat.uid;
		var gid = stat.gid;
		// `process.getuid` does not exist on every platform, so its presence is tested before the
		// call. An explicit `uid` option, even 0, takes precedence.
		var myUid = options.uid !== void 0 ? options.uid : process.getuid && process.getuid();
		var myGid = options.gid !== void 0 ? options.gid : process.getgid && process.getgid();
		var u = parseInt("100", 8);
		var g = parseInt("010", 8);
		// 72 is octal 110, the owner and group bits together: uid 0 passes if either is set,
		// whoever owns the file.
		return mod & parseInt("001", 8) || mod & g && gid === myGid || mod & u && uid === myUid || mod & 72 && myUid === 0;
	}
}));
// node_modules/isexe/index.js
var require_isexe = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	(/* @__PURE__ */ __require())("fs");
	var core;
	if (process.platform === "win32" || global.TESTING_WINDOWS) core = require_windows();
	else core = require_mode();
	module.exports = isexe;
	isexe.sync = sync;
	function isexe(path, options, cb) {
		if (typeof options === "function") {
			cb = options;
			options = {};
		}
		// Without a callback the function calls itself with one that settles a promise, so both
		// styles share the error handling below.
		if (!cb) {
			if (typeof Promise !== "function") throw new TypeError("callback not provided");
			return new Promise(function(resolve, reject) {
				isexe(path, options || {}, function(er, is) {
					if (er) reject(er);
					else resolve(is);
				});
			});
		}
		core(path, options || {}, function(er, is) {
			if (er) {
				// A permission error counts as "not executable" rather than a failure, so callers
				// get false. Other errors are passed on unless `ignoreErrors` is set.
				if (er.code === "EACCES" || options && options.ignoreErrors) {
					er = null;
					is = false;
				}
			}
			cb(er, is);
		});
	}
	function sync(path, options) {
		try {
			return core.sync(path, options || {});
		} catch (er) {
			if (options && options.ignoreErrors || er.code === "EACCES") return false;
			else throw er;
		}
	}
}));
// node_modules/which/which.js
var require_which = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var isWindows = process.platform === "win32" || process.env.OSTYPE === "cygwin" || process.env.OSTYPE === "msys";
	var path = (/* @__PURE__ */ __require())("path");
	var COLON = isWindows ? ";" : ":";
	var isexe = require_isexe();
	var getNotFoundError = (cmd) => Object.assign(/* @__PURE__ */ new Error(`not found: ${cmd}`), { code: "ENOENT" });
	// Works out the directories and extensions to try. A command containing a slash (or a
	// backslash on Windows) is not searched for: the single empty directory makes the loops test
	// it as given. On Windows the current directory comes before the PATH entries.
	var getPathInfo = (cmd, opt) => {
		const colon = opt.colon || COLON;
		const pathEnv = cmd.match(/\//) || isWindows && cmd.match(/\\/) ? [""] : [...isWindows ? [process.cwd()] : [], ...(opt.path || process.env.PATH || 
		/* istanbul ignore next: very unusual */ "").split(colon)];
		const pathExtExe = isWindows ? opt.pathExt || process.env.PATHEXT || ".EXE;.CMD;.BAT;.COM" : "";
		const pathExt = isWindows ? pathExtExe.split(colon) : [""];
		if (isWindows) {
			// A name with a dot may already carry its extension, so it is tried unchanged first:
			// "foo.exe" with ".EXE;.CMD" gives "", ".EXE", ".CMD".
			if (cmd.indexOf(".") !== -1 && pathExt[0] !== "") pathExt.unshift("");
		}
		return {
			pathEnv,
			pathExt,
			pathExtExe
		};
	};
	// Searches one candidate at a time: `step` moves through directories and `subStep` through the
	// extensions within one, each resolving with the promise of the next attempt. This keeps PATH
	// order, so the first hit wins unless `opt.all` collects them all.
	var which = (cmd, opt, cb) => {
		if (typeof opt === "function") {
			cb = opt;
			opt = {};
		}
		if (!opt) opt = {};
		const { pathEnv, pathExt, pathExtExe } = getPathInfo(cmd, opt);
		const found = [];
		const step = (i) => new Promise((resolve, reject) => {
			if (i === pathEnv.length) return opt.all && found.length ? resolve(found) : reject(getNotFoundError(cmd));
			const ppRaw = pathEnv[i];
			// PATH entries may be wrapped in double quotes, which are not part of the directory
			// name.
			const pathPart = /^".*"$/.test(ppRaw) ? ppRaw.slice(1, -1) : ppRaw;
			const pCmd = path.join(pathPart, cmd);
			// `path.join` drops a leading "./", turning "./foo" into "foo", so the first two
			// characters are put back to keep the path explicitly relative.
			const p = !pathPart && /^\.[\\\/]/.test(cmd) ? cmd.slice(0, 2) + pCmd : pCmd;
			resolve(subStep(p, i, 0));
		});
		const subStep = (p, i, ii) => new Promise((resolve, reject) => {
			if (ii === pathExt.length) return resolve(step(i + 1));
			const ext = pathExt[ii];
			isexe(p + ext, { pathExt: pathExtExe }, (er, is) => {
				if (!er && is) {
					if (opt.all) found.push(p + ext);
					else return resolve(p + ext);
				}
				return resolve(subStep(p, i, ii + 1));
			});
		});
		return cb ? step(0).then((res) => cb(null, res), cb) : step(0);
	};
	// Synchronous counterpart of `which` with the same search order. A candidate that throws, for
	// example because it does not exist, is skipped. When nothing is found it throws ENOENT, or
	// returns null with `opt.nothrow`.
	var whichSync = (cmd, opt) => {
		opt = opt || {};
		const { pathEnv, pathExt, pathExtExe } = getPathInfo(cmd, opt);
		const found = [];
		for (let i = 0; i < pathEnv.length; i++) {
			const ppRaw = pathEnv[i];
			const pathPart = /^".*"$/.test(ppRaw) ? ppRaw.slice(1, -1) : ppRaw;
			const pCmd = path.join(pathPart, cmd);
			const p = !pathPart && /^\.[\\\/]/.test(cmd) ? cmd.slice(0, 2) + pCmd : pCmd;
			for (let j = 0; j < pathExt.length; j++) {
				const cur = p + pathExt[j];
				try {
					if (isexe.sync(cur, { pathExt: pathExtExe })) {
						if (opt.all) found.push(cur);
						else return cur;
					}
				} catch (ex) {}
			}
		}
		if (opt.all && found.length) return found;
		if (opt.nothrow) return null;
		throw getNotFoundError(cmd);
	};
	module.exports = which;
	which.sync = whichSync;
}));
// node_modules/path-key/index.js
var require_path_key = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var pathKey = (options = {}) => {
		const environment = options.env || process.env;
		if ((options.platform || process.platform) !== "win32") return "PATH";
		// Windows environments may spell the variable "Path" or "PATH". Reversing the keys makes
		// the last spelling win: { Path, PATH } yields "PATH".
		return Object.keys(environment).reverse().find((key) => key.toUpperCase() === "PATH") || "Path";
	};
	module.exports = pathKey;
	module.exports.default = pathKey;
}));
// node_modules/cross-spawn/lib/util/resolveCommand.js
var require_resolveCommand = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var path = (/* @__PURE__ */ __require())("path");
	var which = require_which();
	var getPathKey = require_path_key();
	// Looks the name up without regard to case, because a plain object passed as `env` lacks the
	// case-insensitive access that `process.env` has on Windows.
	function getPathExt(env) {
		const key = Object.keys(env).find((name) => name.toUpperCase() === "PATHEXT");
		return key ? env[key] : void 0;
	}
	// Looks the command up as seen from the child's working directory. The lookup uses the
	// process-wide current directory, so this switches it temporarily and must stay synchronous,
	// or other code could run in the wrong directory. Returns undefined when nothing is found.
	function resolveCommandAttempt(parsed, withoutPathExt) {
		const env = parsed.options.env || process.env;
		const cwd = process.cwd();
		const hasCustomCwd = parsed.options.cwd != null;
		const shouldSwitchCwd = hasCustomCwd && process.chdir !== void 0 && !process.chdir.disabled;
		if (shouldSwitchCwd) try {
			// A directory that cannot be entered is ignored here, and the lookup goes on from the
			// current one.
			process.chdir(parsed.options.cwd);
		} catch (err) {}
		let resolved;
		try {
			resolved = which.sync(parsed.command, {
				path: env[getPathKey({ env })],
				pathExt: withoutPathExt ? path.delimiter : getPathExt(env)
			});
		} catch (e) {} finally {
			// Runs whether or not the lookup threw, since the current directory is shared by the
			// whole process.
			if (shouldSwitchCwd) process.chdir(cwd);
		}
		// The match may be relative to the custom directory, which is no longer current, so it is
		// made absolute against that directory.
		if (resolved) resolved = path.resolve(hasCustomCwd ? parsed.options.cwd : "", resolved);
		return resolved;
	}
	function resolveCommand(parsed) {
		// The second attempt passes only a delimiter as the extension list, so a file without a
		// PATHEXT extension, such as a script with a shebang, can still be found.
		return resolveCommandAttempt(parsed) || resolveCommandAttempt(parsed, true);
	}
	module.exports = resolveCommand;
}));
// node_modules/cross-spawn/lib/util/escape.js
var require_escape = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var metaCharsRegExp = /([()\][!^"`<>&|;, *?])/g;
	var lineBreakRegExp = /[\r\n]/;
	function assertNoLineBreaks(arg) {
		if (lineBreakRegExp.test(arg)) throw new TypeError("The command and its arguments cannot contain line breaks when executed through cmd.exe");
	}
	// Follows each percent sign with `%cd:~,%`, an empty substring that cmd.exe expands to
	// nothing, so the sign cannot pair with a later one to name a variable. This needs command
	// extensions, which parseNonShell turns on with `/e:on`.
	function escapePercent(arg) {
		return arg.replace(/%/g, "%%cd:~,%");
	}
	// Quotes an argument, counting backslashes until the next character shows how to write them.
	// Before a quote they are doubled, elsewhere kept: `a\"b` becomes `"a\\\"b"` when the escaped
	// quote is `\"`. The caller chooses that form, as batch files need another.
	function quoteArgument(arg, escapedQuote) {
		let quoted = "\"";
		let backslashes = 0;
		for (const char of arg) {
			if (char === "\\") {
				backslashes += 1;
				continue;
			}
			if (char === "\"") quoted += "\\".repeat(backslashes * 2) + escapedQuote;
			else quoted += "\\".repeat(backslashes) + char;
			backslashes = 0;
		}
		// Trailing backslashes are doubled so that the last one does not escape the closing quote:
		// `C:\dir\` becomes `"C:\dir\\"`.
		return `${quoted}${"\\".repeat(backslashes * 2)}"`;
	}
	function escapeCommand(arg) {
		assertNoLineBreaks(arg);
		return `"${escapePercent(arg)}"`;
	}
	// The order matters. Quoting comes first so that carets also cover the added quotes: `a&b`
	// becomes `"a&b"`, then `^"a^&b^"`. Percent signs come last because the text inserted for them
	// contains a comma, which the caret step would otherwise alter.
	function escapeArgument(arg) {
		arg = `${arg}`;
		assertNoLineBreaks(arg);
		arg = quoteArgument(arg, "\\\"");
		arg = escapePercent(arg.replace(metaCharsRegExp, "^$1"));
		return arg;
	}
	function escapeBatchCommand(arg) {
		assertNoLineBreaks(arg);
		return `"${escapePercent(arg)}"`;
	}
	// Uses doubled quotes and no carets, as carets inside quotes would reach the script literally.
	// `say "hi"` becomes `"say ""hi"""`.
	function escapeBatchArgument(arg) {
		arg = `${arg}`;
		assertNoLineBreaks(arg);
		return escapePercent(quoteArgument(arg, "\"\""));
	}
	module.exports.command = escapeCommand;
	module.exports.argument = escapeArgument;
	module.exports.batchCommand = escapeBatchCommand;
	module.exports.batchArgument = escapeBatchArgument;
}));
// node_modules/shebang-regex/index.js
var require_shebang_regex = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	module.exports = /^#!(.*)/;
}));
// node_modules/shebang-command/index.js
var require_shebang_command = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var shebangRegex = require_shebang_regex();
	// Reduces a shebang to a command name: "#!/usr/bin/env node" gives "node" and "#!/bin/sh -e"
	// gives "sh -e". Only the first two space-separated parts are used, and the interpreter's
	// directory is dropped so that it is looked up on PATH.
	module.exports = (string = "") => {
		const match = string.match(shebangRegex);
		if (!match) return null;
		const [path, argument] = match[0].replace(/#! ?/, "").split(" ");
		const binary = path.split("/").pop();
		if (binary === "env") return argument;
		return argument ? `${binary} ${argument}` : binary;
	};
}));
// node_modules/cross-spawn/lib/util/readShebang.js
var require_readShebang = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var fs = (/* @__PURE__ */ __require())("fs");
	var shebangCommand = require_shebang_command();
	// Reads at most the first 150 bytes. If the file cannot be opened, the buffer stays
	// zero-filled, the pattern does not match and the result is null.
	function readShebang(command) {
		const size = 150;
		const buffer = Buffer.alloc(size);
		let fd;
		try {
			fd = fs.openSync(command, "r");
			fs.readSync(fd, buffer, 0, size, 0);
		} catch (e) {} finally {
			if (fd !== void 0) try {
				fs.closeSync(fd);
			} catch (e) {}
		}
		return shebangCommand(buffer.toString());
	}
	module.exports = readShebang;
}));
// node_modules/cross-spawn/lib/parse.js
var require_parse = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var path = (/* @__PURE__ */ __require())("path");
	var resolveCommand = require_resolveCommand();
	var escape = require_escape();
	var readShebang = require_readShebang();
	var isWin = process.platform === "win32";
	var isExecutableRegExp = /\.(?:com|exe)$/i;
	var isBatchFileRegExp = /\.(?:bat|cmd)$/i;
	var trailingDotsAndSpacesRegExp = /[.\s]+$/;
	// Resolves the command and, if the file starts with a shebang, rewrites `parsed` to run the
	// interpreter with the file as first argument. `parsed.file` keeps the script's path, and
	// verifyENOENT later reads it as proof that the command was found.
	function detectShebang(parsed) {
		parsed.file = resolveCommand(parsed);
		const shebang = parsed.file && readShebang(parsed.file);
		if (shebang) {
			parsed.args.unshift(parsed.file);
			parsed.command = shebang;
			return resolveCommand(parsed);
		}
		return parsed.file;
	}
	function isBatchFile(parsed, commandFile) {
		// Trailing dots and spaces are removed before the test because Windows ignores them in
		// file names, so "run.bat." still counts as a batch file.
		if (commandFile) return isBatchFileRegExp.test(commandFile.replace(trailingDotsAndSpacesRegExp, ""));
		const command = parsed.command.replace(trailingDotsAndSpacesRegExp, "");
		const file = command !== parsed.command ? resolveCommand(Object.assign({}, parsed, { command })) : null;
		return isBatchFileRegExp.test(file || command);
	}
	// Leaves the request alone outside Windows. There, anything not resolved to a .com or .exe
	// file is turned into a cmd.exe command line, with escaping chosen by whether the target is a
	// batch file.
	function parseNonShell(parsed) {
		if (!isWin) return parsed;
		parsed.command = parsed.command.replace(/"/g, "");
		const commandFile = detectShebang(parsed);
		// An unresolved command is undefined here and fails the pattern, so it also goes through
		// cmd.exe. The resulting exit status 1 is what verifyENOENT turns into an error.
		const needsShell = !isExecutableRegExp.test(commandFile);
		if (parsed.options.forceShell || needsShell) {
			parsed.command = path.normalize(parsed.command);
			if (isBatchFile(parsed, commandFile)) {
				parsed.command = escape.batchCommand(commandFile ? path.normalize(commandFile) : parsed.command);
				parsed.args = parsed.args.map((arg) => escape.batchArgument(arg));
			} else {
				parsed.command = escape.command(parsed.command);
				parsed.args = parsed.args.map((arg) => escape.argument(arg));
			}
			// `/d` skips AutoRun commands, `/v:off` keeps exclamation marks literal, and `/s`
			// makes cmd.exe strip just the outer pair of quotes, leaving the inner ones intact.
			parsed.args = [
				"/d",
				"/e:on",
				"/v:off",
				"/s",
				"/c",
				`"${[parsed.command].concat(parsed.args).join(" ")}"`
			];
			parsed.command = process.env.comspec || "cmd.exe";
			// The line is already quoted for cmd.exe, so Node must not add its own quoting.
			parsed.options.windowsVerbatimArguments = true;
		}
		return parsed;
	}
	// Accepts (command, options) as well as (command, args, options). Arguments and options are
	// copied because later steps prepend to the array and set flags on the object, which must not
	// show in the caller's values.
	function parse(command, args, options) {
		if (args && !Array.isArray(args)) {
			options = args;
			args = null;
		}
		args = args ? args.slice(0) : [];
		options = Object.assign({}, options);
		const parsed = {
			command,
			args,
			options,
			file: void 0,
			original: {
				command,
				args
			}
		};
		return options.shell ? parsed : parseNonShell(parsed);
	}
	module.exports = parse;
}));
// node_modules/cross-spawn/lib/enoent.js
var require_enoent = /* @__PURE__ */ __commonJSMin(((exports, module) => {
	var isWin = process.platform === "win32";
	function notFoundError(original, syscall) {
		return Object.assign(/* @__PURE__ */ new Error(`${syscall} ${original.command} ENOENT`), {
			code: "ENOENT",
			errno: "ENOENT",
			syscall: `${syscall} ${original.command}`,
			path: original.command,
			spawnargs: original.args
		});
	}
	// Replaces `emit` on Windows so that an exit meaning "command not found" is delivered as
	// "error" in place of "exit". Other events, "close" included, pass through unchanged.
	function hookChildProcess(cp, parsed) {
		if (!isWin) return;
		const originalEmit = cp.emit;
		cp.emit = function(name, arg1) {
			if (name === "exit") {
				const err = verifyENOENT(arg1, parsed);
				if (err) return originalEmit.call(cp, "error", err);
			}
			return originalEmit.apply(cp, arguments);
		};
	}
	// Both conditions are needed: cmd.exe returns 1 for an unknown command, but so may a program
	// that ran. An empty `parsed.file` shows that the lookup had failed.
	function verifyENOENT(status, parsed) {
		if (isWin && status === 1 && !parsed.file) return notFoundError(parsed.original, "spawn");
		return null;
	}
	function verifyENOENTSync(status, parsed) {
		if (isWin && status === 1 && !parsed.file) return notFoundError(parsed.original, "spawnSync");
		return null;
	}
	module.exports = {
		hookChildProcess,
		verifyENOENT,
		verifyENOENTSync,
		notFoundError
	};
}));
// node_modules/@modelcontextprotocol/client/dist/stdio.mjs
var import_cross_spawn = /* @__PURE__ */ __toESM((/* @__PURE__ */ __commonJSMin(((exports, module) => {
	var cp = (/* @__PURE__ */ __require())("child_process");
	var parse = require_parse();
	var enoent = require_enoent();
	function spawn(command, args, options) {
		const parsed = parse(command, args, options);
		const spawned = cp.spawn(parsed.command, parsed.args, parsed.options);
		// Must follow the spawn in the same tick, before the child's events can be delivered.
		enoent.hookChildProcess(spawned, parsed);
		return spawned;
	}
	function spawnSync(command, args, options) {
		const parsed = parse(command, args, options);
		const result = cp.spawnSync(parsed.command, parsed.args, parsed.options);
		result.error = result.error || enoent.verifyENOENTSync(result.status, parsed);
		return result;
	}
	module.exports = spawn;
	module.exports.spawn = spawn;
	module.exports.sync = spawnSync;
	module.exports._parse = parse;
	module.exports._enoent = enoent;
})))(), 1);
/**
* Environment variables to inherit by default, if an environment is not explicitly given.
*/
var DEFAULT_INHERITED_ENV_VARS = process$1.platform === "win32" ? [
	"APPDATA",
	"COMSPEC",
	"HOMEDRIVE",
	"HOMEPATH",
	"LOCALAPPDATA",
	"PATH",
	"PATHEXT",
	"PROCESSOR_ARCHITECTURE",
	"PROGRAMDATA",
	"PROGRAMFILES",
	"PROGRAMFILES(X86)",
	"PROGRAMW6432",
	"SYSTEMDRIVE",
	"SYSTEMROOT",
	"TEMP",
	"USERNAME",
	"USERPROFILE",
	"WINDIR"
] : [
	"HOME",
	"LOGNAME",
	"PATH",
	"SHELL",
	"TERM",
	"USER"
];
/**
* Returns a default environment object including only environment variables deemed safe to inherit.
*/
function getDefaultEnvironment() {
	const env = {};
	for (const key of DEFAULT_INHERITED_ENV_VARS) {
		const value = process$1.env[key];
		if (value === void 0) continue;
		// Values starting with "()" are exported shell functions, not plain data, and are not
		// passed on.
		if (value.startsWith("()")) continue;
		env[key] = value;
	}
	return env;
}
/**
 * Caller values override the inherited ones. Windows names ignore case, so a caller's `Path` is
 * also written over the default `PATH`; otherwise the child could receive two spellings with
 * different values.
 */
function withDefaultEnvironment(env) {
	const defaults = getDefaultEnvironment();
	if (process$1.platform === "win32") {
		for (const [name, value] of Object.entries(env)) if (name.toUpperCase() in defaults) defaults[name.toUpperCase()] = value;
	}
	return {
		...defaults,
		...env
	};
}
/**
* Client transport for stdio: this will connect to a server by spawning a process and communicating with it over stdin/stdout.
*
* This transport is only available in Node.js environments.
*/
var StdioClientTransport = class {
	/**
	 * Doubles as the connection state: set by start(), cleared by the "close" event, close() and
	 * _dispose(). While it is unset, send() rejects and start() is allowed.
	 */
	_process;
	_readBuffer;
	_serverParams;
	_stderrStream = null;
	onclose;
	onerror;
	onmessage;
	constructor(server) {
		this._serverParams = server;
		this._readBuffer = new ReadBuffer({ maxBufferSize: server.maxBufferSize });
		// Created before the child exists so that the `stderr` getter can hand it out early;
		// start() pipes the real stream into it.
		if (server.stderr === "pipe" || server.stderr === "overlapped") this._stderrStream = new PassThrough();
	}
	/**
	* Starts the server process and prepares to communicate with it.
	*/
	async start() {
		if (this._process) throw new Error("StdioClientTransport already started! If using Client class, note that connect() calls start() automatically.");
		return new Promise((resolve, reject) => {
			// The executor runs synchronously, so `_process` is set before start() returns and an
			// overlapping second call hits the check above.
			this._process = (0, import_cross_spawn.default)(this._serverParams.command, this._serverParams.args ?? [], {
				env: withDefaultEnvironment(this._serverParams.env ?? {}),
				stdio: [
					"pipe",
					"pipe",
					this._serverParams.stderr ?? "inherit"
				],
				shell: false,
				windowsHide: process$1.platform === "win32",
				cwd: this._serverParams.cwd
			});
			// Rejecting has an effect only before "spawn". Later errors reach the caller through
			// `onerror` alone.
			this._process.on("error", (error) => {
				reject(error);
				this.onerror?.(error);
			});
			this._process.on("spawn", () => {
				resolve();
			});
			// Also fires after close() has dropped its reference, so `onclose` reports an exit on
			// either side's initiative.
			this._process.on("close", (_code) => {
				this._process = void 0;
				this.onclose?.();
			});
			// Writing to a child that has gone emits an error on the stream, and without a
			// listener that would be thrown as an uncaught exception.
			this._process.stdin?.on("error", (error) => {
				this.onerror?.(error);
			});
			this._process.stdout?.on("data", (chunk) => {
				try {
					this._readBuffer.append(chunk);
					this.processReadBuffer();
				} catch (error) {
					// Reached when the chunk cannot be appended, for instance. The transport then
					// shuts down, unlike errors on single messages, which processReadBuffer
					// reports before carrying on.
					this.onerror?.(error);
					this.close().catch(() => {});
				}
			});
			this._process.stdout?.on("error", (error) => {
				this.onerror?.(error);
			});
			if (this._stderrStream && this._process.stderr) this._process.stderr.pipe(this._stderrStream);
		});
	}
	/**
	* The `stderr` stream of the child process, if {@linkcode StdioServerParameters.stderr} was set to `"pipe"` or `"overlapped"`.
	*
	* If `stderr` piping was requested, a `PassThrough` stream is returned _immediately_, allowing callers to
	* attach listeners before the `start` method is invoked. This prevents loss of any early
	* error output emitted by the child process.
	*/
	get stderr() {
		if (this._stderrStream) return this._stderrStream;
		return this._process?.stderr ?? null;
	}
	/**
	* The child process pid spawned by this transport.
	*
	* This is only available after the transport has been started.
	*/
	get pid() {
		return this._process?.pid ?? null;
	}
	/**
	 * One chunk may hold several messages or part of one, so this reads until null and leaves the
	 * rest buffered. The `try` sits inside the loop so that a bad message or a throwing handler
	 * does not stop those after it. This relies on readMessage moving past input it throws on.
	 */
	processReadBuffer() {
		while (true) try {
			const message = this._readBuffer.readMessage();
			if (message === null) break;
			this.onmessage?.(message);
		} catch (error) {
			this.onerror?.(error);
		}
	}
	/**
	* Reap a disposable probe sibling (see the version-negotiation sibling
	* flow): signal-first teardown awaiting process `exit` — never the `close`
	* event, so a helper process holding the child's stdio pipes can never
	* block disposal. Not part of the public transport lifecycle.
	*
	* @internal
	*/
	async _dispose() {
		const proc = this._process;
		this._process = void 0;
		// A process ended by a signal has a null `exitCode`, so both fields are checked. Waiting
		// for "exit" after it has already fired would never finish.
		if (proc && proc.exitCode === null && proc.signalCode === null) {
			const exited = new Promise((resolve) => proc.once("exit", () => resolve()));
			try {
				proc.stdin?.end();
			} catch {}
			try {
				proc.kill("SIGTERM");
			} catch {}
			// Allows one second before SIGKILL. `unref` stops the timer from keeping the program
			// alive.
			await Promise.race([exited, new Promise((resolve) => setTimeout(resolve, 1e3).unref())]);
			if (proc.exitCode === null && proc.signalCode === null) try {
				proc.kill("SIGKILL");
			} catch {}
			await exited;
		}
		try {
			// Drops this side of the pipes, since a helper process may still hold the other ends
			// open.
			proc?.stdout?.destroy();
		} catch {}
		try {
			proc?.stdin?.destroy();
		} catch {}
		try {
			proc?.stderr?.destroy();
		} catch {}
		this._readBuffer.clear();
	}
	/**
	 * Shuts down in stages: end stdin, wait up to two seconds, send SIGTERM, wait up to two more,
	 * then SIGKILL. A child that ignores everything thus delays the call by about four seconds;
	 * the end after SIGKILL is not awaited.
	 */
	async close() {
		if (this._process) {
			const processToClose = this._process;
			this._process = void 0;
			// Subscribed before stdin is ended so that a fast exit is not missed.
			const closePromise = new Promise((resolve) => {
				processToClose.once("close", () => {
					resolve();
				});
			});
			try {
				processToClose.stdin?.end();
			} catch {}
			await Promise.race([closePromise, new Promise((resolve) => setTimeout(resolve, 2e3).unref())]);
			if (processToClose.exitCode === null) {
				try {
					processToClose.kill("SIGTERM");
				} catch {}
				await Promise.race([closePromise, new Promise((resolve) => setTimeout(resolve, 2e3).unref())]);
			}
			if (processToClose.exitCode === null) try {
				processToClose.kill("SIGKILL");
			} catch {}
		}
		// Discards any partial message so that it cannot be joined to output from a later start().
		this._readBuffer.clear();
	}
	/**
	 * Resolves once the stream accepts the data, not when the server has read it. The throw inside
	 * the executor becomes a rejection.
	 */
	send(message) {
		return new Promise((resolve) => {
			if (!this._process?.stdin) throw new SdkError(SdkErrorCode.NotConnected, "Not connected");
			const json = serializeMessage(message);
			// A false result means the message is queued but the buffer is full, so it waits for
			// "drain" and must not write again.
			if (this._process.stdin.write(json)) resolve();
			else this._process.stdin.once("drain", resolve);
		});
	}
};
export { StdioClientTransport };
