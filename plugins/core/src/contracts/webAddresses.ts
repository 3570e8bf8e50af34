// Every place on the web that the program links to, names or asks. They are settings of a build, so they stand together
// here.

const productSite = 'https://vorn.example';
const productWebApp = 'https://app.vorn.example';
const documentation = 'https://docs.vorn.example';

/** The terms of service, which the user accepts before the agent starts. */
export const TERMS_URL = `${productSite}/terms`;

export const VORN_PASS_PRICING_URL = `${productSite}/pricing/vorn-pass`;
export const ACCOUNT_PROFILE_URL = `${productWebApp}/profile`;
export const ACCOUNT_CREDITS_URL = `${productWebApp}/credits`;
export const FREE_USE_DOCUMENTATION_URL = `${documentation}/free-use`;
export const CUSTOM_PROVIDER_DOCUMENTATION_URL = `${documentation}/custom-providers`;

/** The address of the account and AI gateway API, unless the environment names another. */
export const DEFAULT_API_URL = 'https://api.vorn.example';

/** Serves the public facts about the gateway's models, unless the environment names another. */
export const PRODUCT_WEB_HOST = productWebApp;

/** The feature-flag service, unless the environment names another, and the program's place in it. */
export const FLAG_SERVICE_URL = 'https://flags.vorn.example';
export const FLAG_ENVIRONMENT_ID = '6f1d0c9a84b25e73f0a1c6d8';

/** Where events about the use of the program go. Without a key none are sent. */
export const ANALYTICS_URL = 'https://analytics.vorn.example';
export const ANALYTICS_PROJECT_KEY: string = '';

/** The host name of the package platform's web site. */
export const PACKAGE_SITE_DOMAIN = 'packages.vorn.example';
/** Under which the program signs people in there, unless the environment or the person's configuration names another. */
export const PACKAGE_SITE_CLIENT_ID = '7c0a4be2-51d9-4f66-9f0e-3f2d8f1b6a94';
/** Holds the package platform's own channels and those of its organizations. */
export const PACKAGE_REPOSITORY_DOMAIN = 'repo.vorn.example';
/** Holds the channels that everybody may use. */
export const CHANNEL_HOST_DOMAIN = 'channels.vorn.example';

export const GITHUB_TOOL_DOWNLOAD_URL = 'https://cli.github.com';
export const NODE_DOWNLOAD_URL = 'https://nodejs.org/en/download';
export const UV_INSTALLATION_URL = 'https://docs.astral.sh/uv/getting-started/installation/';
/** Followed by `.sh` or `.ps1`. */
export const UV_INSTALLER_URL = 'https://astral.sh/uv/install';
export const DOCKER_DOWNLOAD_URL = 'https://docs.docker.com/get-docker/';
export const PYTHON_DOWNLOAD_URL = 'https://www.python.org/downloads/';

/** Holds the files of open models. */
export const MODEL_HUB_URL = 'https://huggingface.co/';
/** NVIDIA's recipes for running models on its hardware, as they stood at one commit. */
export const NVIDIA_RECIPES_COMMIT = 'bb515086841e7a81e7d51925561338e7dee35023';
export const NVIDIA_RECIPES_URL = `https://raw.githubusercontent.com/NVIDIA/local-ai-inference-recipes/${NVIDIA_RECIPES_COMMIT}/`;
