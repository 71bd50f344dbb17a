// One thread of the server: runs the TypeScript file that its starter names.
import { workerData } from 'node:worker_threads';
import { runnerImport } from 'vite';

await runnerImport(workerData.file, { configFile: false, logLevel: 'error' });
