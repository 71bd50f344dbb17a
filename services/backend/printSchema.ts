// Prints the schema as one script for a hosted Postgres. Loading it again brings an older database up to date.
import { schemaSteps } from './sql/schemaSteps';

process.stdout.write(
  schemaSteps()
    .map(({ name, sql }) => `-- ${name}\n${sql}\n`)
    .join('\n'),
);
