-- Texts of the login screen. Version 2 replaces this module; see update.lua.
return {notConnected = "Not connected"}
