-- A team's page lists whom it asked, however many teams there are.
create index team_invites_team on team_invites (team_id);
