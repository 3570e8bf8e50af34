type Environment = Readonly<Record<string, string | undefined>>;

/** What `npm start`, its samples and the tests set for this program alone. */
const OF_THE_PROGRAM =
  /^(?:VITE_.*|VORN_(?:CRASH_REPORT_URL|DEV_RELAUNCH_FILE|FLAG_SERVICE_URL|LLAMA_SERVER_SCRIPT|MODEL_HUB_URL|NVIDIA_MODELS_HARDWARE|PACKAGE_SITE_URL|TEST_DOOR|WEB_DEV_SERVER_URL|WEB_HOST_URL))$/i;

/** The variables that the person's own commands inherit. Those that were set for this program would lead them astray. */
export function personEnvironment(environment: Environment): Record<string, string> {
  return Object.fromEntries(
    Object.entries(environment).filter(
      (entry): entry is [string, string] => entry[1] !== undefined && !OF_THE_PROGRAM.test(entry[0]),
    ),
  );
}
