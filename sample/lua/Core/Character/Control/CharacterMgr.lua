-- The client calls RoleReShow when the last view that covered the world has gone.
CharacterMgr = {}

function CharacterMgr.RoleReShow() end
