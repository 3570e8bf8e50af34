/** Packages that many people install, with the most wanted ones first, then those that conda names its own way. */
export const KNOWN_PACKAGES = `
  boto3 botocore urllib3 requests setuptools charset-normalizer certifi idna typing-extensions packaging
  python-dateutil aiobotocore s3transfer numpy six pyyaml s3fs fsspec cryptography cffi
  pip wheel pandas pycparser pydantic pydantic-core jmespath click attrs importlib-metadata
  zipp rsa pyasn1 pyasn1-modules protobuf markupsafe jinja2 platformdirs googleapis-common-protos google-api-core
  google-auth google-cloud-storage google-cloud-bigquery google-cloud-core google-resumable-media colorama pytz jsonschema jsonschema-specifications referencing
  rpds-py awscli aiohttp aiosignal frozenlist multidict yarl async-timeout filelock virtualenv
  distlib pluggy pytest pytest-cov pytest-asyncio pytest-mock iniconfig tomli tomlkit exceptiongroup
  sqlalchemy greenlet psycopg2 psycopg2-binary psycopg pymysql pymongo redis asyncpg alembic
  grpcio grpcio-tools grpcio-status pyarrow scipy scikit-learn scikit-image joblib threadpoolctl matplotlib
  contourpy cycler fonttools kiwisolver pyparsing pillow seaborn plotly bokeh altair
  statsmodels networkx sympy mpmath numba llvmlite cython xgboost lightgbm catboost
  torch torchvision torchaudio tensorflow tensorboard keras jax jaxlib transformers tokenizers
  huggingface-hub safetensors datasets accelerate sentencepiece openai anthropic langchain langchain-core tiktoken
  spacy nltk gensim beautifulsoup4 soupsieve lxml html5lib scrapy selenium playwright
  flask werkzeug itsdangerous django djangorestframework fastapi starlette uvicorn gunicorn httpx
  httpcore httptools h11 anyio sniffio websockets websocket-client tornado gevent eventlet
  celery kombu billiard amqp vine ipython ipykernel ipywidgets jupyter jupyterlab
  notebook nbformat nbconvert traitlets pyzmq prompt-toolkit pygments jedi parso decorator
  rich typer tqdm tabulate loguru structlog python-dotenv python-json-logger docutils sphinx
  mypy mypy-extensions black flake8 pylint isort ruff pycodestyle pyflakes coverage
  polars duckdb dask distributed xarray netcdf4 h5py tables openpyxl xlsxwriter
  xlrd geopandas shapely pyproj fiona rasterio folium opencv-python imageio moviepy
  azure-core azure-identity azure-storage-blob msal msrest snowflake-connector-python databricks-sdk pyspark py4j apache-airflow
  docker kubernetes paramiko bcrypt pynacl pyjwt oauthlib requests-oauthlib authlib passlib
  psutil watchdog regex orjson ujson simplejson marshmallow cachetools tenacity backoff
  toml wrapt deprecated more-itertools sortedcontainers toolz cloudpickle dill lz4 zstandard
  pytorch pytorch-cuda py-opencv r-base nodejs
`
  .trim()
  .split(/\s+/);
