-- Lists show these of thousands of events and players at once. Longer than any that a screen takes.
create trigger limit_texts
  before insert or update of name, status, public_slug, format, scoring_rules, tiebreaker_chain on tournaments
  for each row execute function app.limit_texts('name', '2000', 'status', '40', 'public_slug', '200', 'format', '20000',
    'scoring_rules', '20000', 'tiebreaker_chain', '20000');
create trigger limit_texts before insert or update on players
  for each row execute function app.limit_texts('id', '200', 'display_name', '2000');
