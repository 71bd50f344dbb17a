// Prints the schema as one script for a hosted Postgres. Loading it again brings an older database up to date.
import { schemaScript } from './sql/schemaScript';

process.stdout.write(schemaScript());
